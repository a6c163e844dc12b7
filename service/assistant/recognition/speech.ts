import { isJsonObject } from '../../../src/base/text/json_object.ts';
import { type Environment, readTrustedAddress } from '../../setting_values.ts';
import { ExplainedRefusal } from '../../web/refusal.ts';

export interface SpeechSettings {
  /** Without a slash at its end. */
  readonly url: string;
  readonly key?: string | undefined;
  readonly name?: string | undefined;
}

export interface Listener {
  /** What somebody has said in a WAV recording. */
  listen(recording: Uint8Array, signal: AbortSignal): Promise<string>;
}

/** The app waits for 35 seconds. */
const patience = 30_000;
/** One second more than apps record. */
const mostSeconds = 61;
const notUnderstood = () => new ExplainedRefusal('语音识别失败', 3301);

export function readSpeechSettings(env: Environment): SpeechSettings | undefined {
  const url = readTrustedAddress(env, 'SPEECH_URL');
  return url === undefined
    ? undefined
    : { url, key: env.SPEECH_KEY || undefined, name: env.SPEECH_NAME || undefined };
}

/** Any server that speaks "audio transcriptions". */
export class Transcriptions implements Listener {
  constructor(private readonly settings: SpeechSettings) {}

  async listen(recording: Uint8Array<ArrayBuffer>, signal: AbortSignal): Promise<string> {
    const { url, key, name } = this.settings;
    const form = new FormData();
    form.set('file', new Blob([recording], { type: 'audio/wav' }), 'speech.wav');
    form.set('language', 'zh');
    if (name) form.set('model', name);
    const answer: unknown = await fetch(`${url}/audio/transcriptions`, {
      method: 'POST',
      headers: key ? { authorization: `Bearer ${key}` } : {},
      body: form,
      // The key is for this address alone.
      redirect: 'error',
      signal: AbortSignal.any([signal, AbortSignal.timeout(patience)]),
    })
      .then(response => (response.ok ? response.json() : null))
      // The text of a failure is dropped, as it may quote what was said.
      .catch(() => null);
    if (!isJsonObject(answer) || typeof answer.text !== 'string') throw notUnderstood();
    return answer.text.trim();
  }
}

/** Refuses what is no recording, or too long a one: whoever transcribes it may charge by the minute. */
export function checkRecording(recording: Buffer): void {
  const isWave = recording.length > 44 && recording.toString('latin1', 8, 12) === 'WAVE';
  if (!isWave) throw new ExplainedRefusal('录音无法读取，请重新录音。', 3301);
  const bytesPerSecond = recording.readUInt32LE(28);
  if (recording.length > bytesPerSecond * mostSeconds) {
    throw new ExplainedRefusal('录音过长，请控制在60秒以内。', 3308);
  }
}
