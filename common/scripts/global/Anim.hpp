/*
 * Gathers the paths of the client's effect animations as compile-time constants. Two small structs
 * group the fight effects and keep their paths as default member initializers; `Anim` then holds
 * one instance of each beside its own paths. Boost.Describe is given the members of all three, so
 * generic code can walk them by name. A new path therefore needs two edits: the member and its
 * entry in the description below the struct.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

struct FactionFightAnim {
  Path attkMen = "images/effect/faction_attk_men.sam";
  Path attkMom = "images/effect/faction_attk_mom.sam";
  Path attkTransfer = "images/effect/faction_attk_transfer.sam";
  Path defMen = "images/effect/faction_def_men.sam";
  Path defMom = "images/effect/faction_def_mom.sam";
  Path defTransfer = "images/effect/faction_def_transfer.sam";
  Path geren = "images/effect/faction_geren.sam";
  Path jiti = "images/effect/faction_jiti.sam";
  Path kill = "images/effect/faction_kill.sam";
  Path liansha = "images/effect/faction_liansha.sam";
  Path rigui = "images/effect/faction_rigui.sam";
  Path twinkle = "images/effect/faction_twinkle.sam";
  Path xingshao = "images/effect/faction_xingshao.sam";
  Path yueyao = "images/effect/faction_yueyao.sam";
};
// This list is kept by hand: a name that isn't a member breaks the build, but a member left out
// still compiles and is just absent from reflection.
BOOST_DESCRIBE_STRUCT(FactionFightAnim, (),
                      (attkMen, attkMom, attkTransfer, defMen, defMom, defTransfer, geren, jiti, kill, liansha, rigui,
                       twinkle, xingshao, yueyao))

struct FightAnim {
  Path putong = "images/effect/fight_putong.sam";
  Path fuhuo = "images/effect/fight_fuhuo.sam";
  Path qiankun = "images/effect/fight_qiankun.sam";
  Path douzhuan = "images/effect/fight_douzhuan.sam";
};
BOOST_DESCRIBE_STRUCT(FightAnim, (), (putong, fuhuo, qiankun, douzhuan))

/// Animations for the client's effects.
struct Anim {
  static constexpr Path button_flame = "images/effect/button_flame.sam";
  static constexpr Path chutou = "images/effect/chutou.sam";
  static constexpr Path dao = "images/effect/dao.sam";
  static constexpr Path fish = "images/effect/fish.sam";
  static constexpr Path group = "images/effect/group.sam";
  static constexpr Path lianjie = "images/effect/lianjie.sam";
  static constexpr Path lilianzhong = "images/effect/lilianzhong.sam";
  static constexpr Path mark = "images/effect/mark.sam";
  static constexpr Path pointing = "images/effect/pointing.sam";
  static constexpr Path roleNanAnim = "images/effect/role_nan.sam";
  static constexpr Path roleNvAnim = "images/effect/role_nv.sam";
  static constexpr Path ronglian = "images/effect/ronglian.sam";
  static constexpr Path rongzhu = "images/effect/rongzhu.sam";
  static constexpr Path smiAnim = "images/effect/smithy.sam";
  static constexpr Path wuxueBreAnim = "images/effect/wuxue.sam";
  // Shares the file of `wuxueBreAnim`, as does the next one, so changing that path changes all
  // three. The aliases must stay below it because their initializers read its value.
  static constexpr Path wuxueGraAnim = wuxueBreAnim;
  static constexpr Path wuxueUpAnim = wuxueBreAnim;
  // Empty braces take the paths from the struct's own initializers, so its definition has to come
  // before `Anim`.
  static constexpr FactionFightAnim factionFight{};
  static constexpr FightAnim fightAnim{};
};
BOOST_DESCRIBE_STRUCT(Anim, (),
                      (button_flame, chutou, dao, fish, group, lianjie, lilianzhong, mark, pointing, roleNanAnim,
                       roleNvAnim, ronglian, rongzhu, smiAnim, wuxueBreAnim, wuxueGraAnim, wuxueUpAnim, factionFight,
                       fightAnim))

}  // namespace kx::global
