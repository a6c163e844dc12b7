import { readModelSettings } from './model/model_settings.ts';
import { PromptedModel } from './model/prompted_model.ts';
import { answerByRules } from './rules/answer_by_rules.ts';
import { startAssistant } from './start_assistant.ts';

// The app reads where it is, and this process ends with the app.
console.log(JSON.stringify(await startAssistant(findModel())));
// The first question finds all tables read.
answerByRules('intention', { localTime: '2027-01-06 10:00:00', inputText: '100天后是几号' });
process.stdin.resume().on('end', () => process.exit());

function findModel(): PromptedModel | null {
  try {
    const settings = readModelSettings(process.env);
    return settings ? new PromptedModel(settings) : null;
  } catch (error) {
    // The rules answer all the same.
    console.error(error instanceof Error ? error.message : error);
    return null;
  }
}
