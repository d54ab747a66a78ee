#pragma once

#include "global/setting.hpp"

#include <algorithm>

namespace kx::global {

/// A list of words, separated by spaces or line breaks.
class Words {
 public:
  constexpr Words() = default;
  constexpr explicit Words(std::string_view text) : mText(text) {
    while (!take(text).empty()) ++mSize;
  }

  constexpr int size() const { return mSize; }
  /// The translated word at a position from 1 to `size()`.
  std::string operator[](std::int64_t position) const {
    std::string_view rest = mText;
    while (--position > 0) take(rest);
    return tr(take(rest));
  }

  /// Absent if the list is empty.
  Value toValue() const {
    if (mSize == 0) return {};
    RecordRef made = new Record;
    for (int position = 1; position <= mSize; ++position) made->append((*this)[position]);
    return made;
  }

 private:
  /// Removes and returns the next word; empty at the end.
  static constexpr std::string_view take(std::string_view& rest) {
    constexpr std::string_view blanks = " \n";
    rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
    const std::string_view word = rest.substr(0, rest.find_first_of(blanks));
    rest.remove_prefix(word.size());
    return word;
  }

  std::string_view mText;
  int mSize = 0;
};

/// The words for random player names: an epithet, a surname and a given name. Add no word that forms, together with one
/// that may precede it, the name of a well-known person or an everyday word.
namespace names {

inline constexpr Words epithets{R"(
    听雨 踏雪 追风 逐月 揽星 拂云 卧云 乘风 御风 吟风 迎霜 破晓 惊雷 流霜 凌霄 凌云 观海 听涛 问山 望岳 渡江
    临渊 枕流 沧浪 凌波 寒江 秋水 空山 孤峰 远山 踏歌 问剑 听剑 抚剑 弹剑 仗剑 藏锋 寒锋 霜刃 青锋 横刀 无锋
    惊鸿 孤鸿 长歌 醉月 弄月 邀月 踏月 冷月 明月 皓月 星河 天狼 挽弓 策马 折梅 寻梅 栖梧 听竹 青竹 墨竹 紫竹
    傲雪 幽兰 落英 煮酒 温酒 抚琴 听琴 横笛 鸣筝 弈棋 挥毫 泼墨 烹茶 长啸 青衫 白衣 布衣 玄衣 墨衣 蓑衣 素衣
    紫衣 羽衣 云鹤 孤雁 苍鹰 白鹿 游龙 潜龙 逍遥 无双 不羁 忘机 忘忧 清欢 浮生 天涯 千里 万里 独行 守拙 知秋
    归尘 扶摇 红尘 江湖 浪迹
)"};

inline constexpr Words surnames{R"(
    沈 萧 叶 顾 苏 陆 姜 秦 楚 燕 林 白 洛 温 程 裴 傅 薛 杨 方 霍 戚 莫 宁 俞 穆 聂 崔 唐 阮 纪 贺 谢 祁 尹 晏
    慕容 上官 欧阳 南宫 独孤 司徒 东方 西门 令狐 诸葛 皇甫 公孙 司马 夏侯 尉迟 端木 百里 轩辕
)"};

/// For a player whose sex isn't known.
inline constexpr Words given{R"(
    遥 澄 离 歌 溪 霁 泠 屿 曦 尘 清音 清越 清商 清辞 清宵 清远 清徽 清川 清河 云归 云笙 云眠 云起 云遥 云歌
    云樵 云渺 云深 云舒 望舒 望晴 望川 望秋 听松 听雪 听枫 听泉 听潮 听溪 听澜 半山 半弦 南星 南歌 南溟 南枝
    北辰 西洲 长安 长宁 长乐 长离 长河 长亭 长晖 惊寒 惊鹊 惊秋 思远 思齐 思归 知遥 知微 知远 知雪 知非 若水
    若谷 若尘 若初 无尘 无恙 无痕 无涯 无弦 晚舟 晚山 晚风 晚秋 秋原 秋声 秋鸿 秋寒 雪舟 雪樵 雪亭 雪鸿 雪霁
    霜天 霜白 归鸿 归舟 归云 归远 停云 停舟 临风 临溪 临川 流川 流云 流觞 星野 星阑 星沉 星遥 月白 月明 夜阑
    夜白 夜舟 烟波 烟霞 烟舟 竹溪 竹深 竹影 松雪 松风 松月 疏影 柳溪 书白 书遥 书云 书怀 琴川 琴书 墨白 墨云
    墨言 青崖 青冥 青禾 青岚 青遥 子衿 子墨 子清 闻笛 千秋 千山 扶光 含章 含光 怀瑾 怀霁 怀霜 抱朴 希夷 闻溪
    观澜 观云 忘川 忘尘 浮舟 沧洲 沧溟 寄云 寄远 寄雪 景行 景云 明夷 明澈 飞白 飞霜
)"};

inline constexpr Words givenMale{R"(
    珩 翊 晔 煜 钧 铮 骥 峥 骁 衡 砚 玦 澈 晟 湛 彻 暄 屿 泓 霁 凛 霈 寒川 寒舟 寒山 寒星 寒松 寒石 行舟 行远
    行歌 行止 行川 长旌 长空 长河 长晖 长亭 长渊 长川 长恭 惊涛 惊寒 惊鹊 惊澜 惊云 破浪 破阵 破军 云深 云帆
    云起 云川 云霆 云峥 云樵 云山 清尘 清川 清河 清远 清晏 清商 景行 景明 景川 景云 景澄 景山 怀瑾 怀霜 怀川
    怀朔 怀谷 承影 承渊 承宇 承川 承霖 承风 承岳 承远 北辰 北溟 北川 北望 北歌 南星 南舟 南山 南溟 雪舟 雪亭
    西洲 星野 星阑 星沉 星驰 星汉 玄舟 玄英 玄霜 玄清 玄圭 玄明 玄烈 子墨 子渊 子衿 子陵 子清 子安 子恒 子煜
    子羽 子昭 子骞 之远 之恒 之洲 之昂 之翰 之涯 知行 知远 知白 知寒 知舟 知非 无尘 无涯 无咎 无痕 无争 无极
    无觞 无畏 泊云 泊远 泊舟 砺锋 砺寒 若谷 若虚 若愚 若渊 若尘 逸尘 逸风 逸飞 逸云 逸轩 逸之 逸川 沧海 沧溟
    沧澜 沧洲 墨尘 墨云 墨川 墨轩 墨言 书白 书寒 书怀 剑秋 剑鸣 剑尘 剑寒 啸云 啸风 啸林 飞白 飞羽 飞扬 飞星
    飞霜 鸿飞 鸿轩 鹤鸣 鹤轩 鹤川 千山 扶光 千秋 千仞 千钧 万钧 山河 霁川 霁风 霁云 临风 临川 临溪 望舒 望川
    望秋 归远 归舟 归鸿 归云 停云 停渊 远帆 远征 晓川 晓寒 晓星 秋原 秋声 秋寒 夜白 夜阑 夜寒 寄远 寄云 流云
    明远 明轩 明澈 庭松 庭轩 松年 松涛 松风 松云 竹隐 竹溪 观澜 观棋 观云 牧野 牧云 牧川 含章 含光 听松 听泉
    抱朴 致和 砚舟 砚白 凌寒 听潮 玉衡 玉书 铁衣 铁笛 青崖 青霄 青冥 青松 青岩 龙渊 烈风 定波 定远
)"};

inline constexpr Words givenFemale{R"(
    瑶 蘅 姝 漪 萱 鸢 绾 荇 翎 清漪 清霜 清露 清婉 清歌 清菡 若雪 若蘅 若溪 若薇 若汐 若梨 映竹 映月 映棠 映荷
    听雪 听荷 听蝉 如霜 如雪 如月 凝霜 凝香 凝碧 凝雪 凝烟 采薇 采苓 采蘩 晚照 晚棠 晚烟 晚吟 梦蝶 梦秋 素心
    素云 素雪 素弦 紫陌 灵犀 灵溪 灵雪 灵汐 雨薇 雨晴 雨桐 雨霏 雪晴 雪薇 雪吟 雪盈 月华 月盈 月漪 月瑶 婉兮
    婉云 静姝 静荷 芷兰 芷晴 芷萱 秋澄 秋棠 秋霜 秋月 冰凝 冰清 碧落 碧梧 飞雪 飞琼 疏桐 疏雨 弄影 如溪 青萝
    青鸾 青黛 青鸢 青瑶 云裳 云舒 云袖 云岫 云瑶 南烟 南枝 南乔 初雪 初晴 初月 瑶琴 瑶光 瑶华 琴心 琴韵 锦瑟
    锦书 流萤 流岚 栖霞 栖月 烟萝 沉璧 惜梅 惜霜 念真 念微 忆雪 忆晴 含烟 望舒 霁月
)"};

}  // namespace names

}  // namespace kx::global
