#include "programs/framework/dialogs/Question.h"

#include "gui/dialogs/popups/Dialog.h"
#include "programs/framework/tests/ProgramFixture.h"

namespace Kavrel::Orvo {
namespace {

using QuestionTest = ProgramFixture;

TEST_F(QuestionTest, OnlyTheOpenQuestionIsAnswered) {
  QStringList answers;
  std::optional<Question> question(Over.Popups);
  auto const ask = [&](QString const& name) {
    question->ConfirmText(
        name, {}, Yes::IsHarmless, [&answers, name] { answers << name + " yes"; },
        [&answers, name] { answers << name + " no"; });
  };
  ask("replaced");
  ask("closed");
  ASSERT_EQ(Over.Popups.List().size(), 1u);
  Run(1);
  EXPECT_TRUE(question->IsOpen());
  Over.Popups.CloseAll();
  Run(1);
  EXPECT_FALSE(question->IsOpen());

  ask("destroyed");
  question.reset();
  EXPECT_TRUE(Over.Popups.List().empty());
  Run(1);
  EXPECT_EQ(answers, QStringList("closed no"));
}

}  // namespace
}  // namespace Kavrel::Orvo
