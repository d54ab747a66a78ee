#pragma once

/// The study tour at a sect.
namespace kx::msgdefine {

constexpr char kStudyTour[] = R"(
CS_StudyTourIn {class}
SC_StudyTourInRet {result}
CS_StudyTourOut
SC_StudyTourOutRet {result}
CS_StudyTourChangeExp
SC_StudyTourChangeExpRet {result}
CS_StudyTourBreak
SC_StudyTourBreakRet {result}
CS_StudyTourChangeRole
)";

}  // namespace kx::msgdefine
