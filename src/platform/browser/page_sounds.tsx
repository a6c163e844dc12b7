import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

const sampleRate = 44_100;
/** Opening the sound device holds up the page. So what a press has changed is painted first. */
const pauseForPaint = 50;

/** Plays sounds in the page. Each is decoded only once, so that it begins with the press that asks for it. */
export class PageSounds {
  readonly isMuted = new ValueNotifier(false);
  private context: AudioContext | null = null;
  private readonly decoded = new Map<string, Promise<AudioBuffer | null>>();

  constructor() {
    void this.findMuted();
  }

  async prepare(sound: string | Uint8Array): Promise<boolean> {
    return (await this.bufferOf(sound)) !== null;
  }

  play(sound: string | Uint8Array, { loop = false } = {}): Cancel {
    let source: AudioBufferSourceNode | null = null;
    let isStopped = false;
    void Promise.all([this.bufferOf(sound), this.open()]).then(([buffer, context]) => {
      if (!buffer || isStopped) return;
      source = new AudioBufferSourceNode(context, { buffer, loop });
      source.connect(context.destination);
      source.start();
    });
    return () => {
      isStopped = true;
      source?.stop();
    };
  }

  /**
   * Finds out whether the page may play sounds, by playing nothing: a browser first refuses what it does not allow, and
   * only then complains about the missing sound.
   */
  private async findMuted(): Promise<void> {
    const refusal = await new Audio('').play().catch((error: unknown) => error);
    this.isMuted.value = refusal instanceof DOMException && refusal.name === 'NotAllowedError';
    if (!this.isMuted.value) return;
    const pressed = new AbortController();
    const look = () => {
      pressed.abort();
      void this.findMuted();
    };
    for (const press of ['click', 'keyup']) addEventListener(press, look, { signal: pressed.signal });
  }

  private async open(): Promise<AudioContext> {
    if (!this.context) await new Promise(resolve => setTimeout(resolve, pauseForPaint));
    this.context ??= new AudioContext();
    // Browsers keep silent until the user has pressed something.
    await this.context.resume();
    return this.context;
  }

  private bufferOf(sound: string | Uint8Array): Promise<AudioBuffer | null> {
    if (typeof sound !== 'string') return decode(async () => sound.slice().buffer);
    let buffer = this.decoded.get(sound);
    if (!buffer) {
      buffer = this.fetchSound(sound);
      this.decoded.set(sound, buffer);
    }
    return buffer;
  }

  private async fetchSound(address: string): Promise<AudioBuffer | null> {
    const buffer = await decode(async () => (await fetch(address)).arrayBuffer());
    if (!buffer) this.decoded.delete(address);
    return buffer;
  }
}

async function decode(read: () => Promise<ArrayBuffer>): Promise<AudioBuffer | null> {
  try {
    // Decodes without opening the sound device, which would hold up the page at its start.
    const decoder = new OfflineAudioContext({ length: 1, sampleRate });
    return await decoder.decodeAudioData(await read());
  } catch (error) {
    console.error('预热音效失败:', error);
    return null;
  }
}
