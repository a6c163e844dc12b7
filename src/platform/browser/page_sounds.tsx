import type { Cancel } from '../../base/time/clock.ts';

const sampleRate = 44_100;

/** Decodes each sound once, so that it begins with the press that asks for it. */
export class PageSounds {
  private context: AudioContext | null = null;
  private readonly decoded = new Map<string, Promise<AudioBuffer | null>>();

  async prepare(address: string): Promise<void> {
    await this.bufferOf(address);
  }

  play(address: string, { loop = false } = {}): Cancel {
    const context = this.open();
    let source: AudioBufferSourceNode | null = null;
    let isStopped = false;
    // Browsers keep silent until the user has pressed something.
    void Promise.all([this.bufferOf(address), context.resume()]).then(([buffer]) => {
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

  private open(): AudioContext {
    this.context ??= new AudioContext();
    return this.context;
  }

  private bufferOf(address: string): Promise<AudioBuffer | null> {
    let buffer = this.decoded.get(address);
    if (!buffer) {
      buffer = this.fetchSound(address);
      this.decoded.set(address, buffer);
    }
    return buffer;
  }

  private async fetchSound(address: string): Promise<AudioBuffer | null> {
    try {
      const response = await fetch(address);
      // Without the sound device, which would hold up the page at its start.
      const decoder = new OfflineAudioContext({ length: 1, sampleRate });
      return await decoder.decodeAudioData(await response.arrayBuffer());
    } catch (error) {
      console.error('预热音效失败:', error);
      this.decoded.delete(address);
      return null;
    }
  }
}
