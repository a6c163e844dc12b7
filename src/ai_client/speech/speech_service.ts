/*
 * Sends a WAV recording to a recognition service and gives back the text. The static method hands
 * out the listener that the services already hold and makes one otherwise, so one provided earlier
 * takes its place. For each recording, RecognitionClient supplies the token and the request is
 * built around it.
 */
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { encodeBase64 } from '../../base/text/base64.ts';
import { samplesPerSecond } from '../../platform/microphone.ts';
import { RecognitionClient } from '../recognition_client.ts';
import { type ServiceNeeds, serviceNeedsOf } from '../service_finder.ts';
import { SkillError } from '../skill_error.ts';

/** Understands recordings. Fails with a message for the user, or ends at once when the signal does. */
export interface Listener {
  /** What was said; empty when nobody has spoken. */
  recognize(wav: Uint8Array, signal: AbortSignal): Promise<string>;
}

/** The one listener of the app. Tests provide their own. */
export const listenerKey = new ServiceKey<Listener>('listener');

const longestId = 60;
const failure = '语音识别失败';

export class SpeechService implements Listener {
  private readonly client: RecognitionClient;

  constructor(private readonly needs: ServiceNeeds) {
    this.client = new RecognitionClient(needs, 'speech');
  }

  static of(services: Services): Listener {
    const known = services.find(listenerKey);
    if (known) return known;
    const listener = new SpeechService(serviceNeedsOf(services));
    services.provide(listenerKey, listener);
    return listener;
  }

  async recognize(wav: Uint8Array, signal: AbortSignal): Promise<string> {
    // Without users there is no id, and the fixed cuid below is sent.
    const deviceId = (await this.needs.users?.api.getDeviceId()) ?? '';
    const recording = {
      format: 'wav',
      rate: samplesPerSecond,
      channel: 1,
      cuid: deviceId.replace(/[^A-Za-z\d]/g, '').slice(0, longestId) || 'cvcal',
    };
    // The bytes travel inside JSON, hence base64. The len sent along counts them before encoding.
    const speech = encodeBase64(wav);
    const { result } = await this.client.ask(
      token => ({
        url: '/server_api',
        headers: { 'content-type': 'application/json', accept: 'application/json' },
        body: JSON.stringify({ ...recording, token, speech, len: wav.length }),
      }),
      { signal, failure },
    );
    // An empty list passes and gives empty text, which means that nobody has spoken.
    if (!Array.isArray(result)) throw new SkillError('refused', failure);
    return result.join('\n');
  }
}
