import { fileURLToPath } from 'node:url';
import { installedPictures } from '../pictures/installed_pictures.ts';
import { readModelSettings } from './model/model_settings.ts';
import { PromptedModel } from './model/prompted_model.ts';
import { readSpeechSettings, Transcriptions } from './recognition/speech.ts';
import { startAssistant } from './start_assistant.ts';

const model = readOrTell(readModelSettings);
const speech = readOrTell(readSpeechSettings);
const service = await startAssistant({
  model: model ? new PromptedModel(model) : null,
  speech: speech ? new Transcriptions(speech) : null,
  pictures: installedPictures(pathOf('../../../'), pathOf('../pictures/main.js')),
});
// The app reads the address from this line, and this process ends with the app.
console.log(JSON.stringify(service));
process.stdin.resume().on('end', () => process.exit());

/** The path of what lies beside this script once it is built. */
function pathOf(place: string): string {
  return fileURLToPath(new URL(place, import.meta.url));
}

function readOrTell<Settings>(read: (env: NodeJS.ProcessEnv) => Settings): Settings | undefined {
  try {
    return read(process.env);
  } catch (error) {
    // Without a model, the assistant answers by its rules.
    console.error(error instanceof Error ? error.message : error);
    return undefined;
  }
}
