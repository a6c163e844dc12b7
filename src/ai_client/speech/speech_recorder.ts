import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { Device } from '../../platform/device.ts';
import { type OpenMicrophone, samplesPerSecond } from '../../platform/microphone.ts';
import { writeWav } from './write_wav.ts';

export interface SpeechRecording {
  readonly wav: Uint8Array<ArrayBuffer>;
  /** Whole seconds. */
  readonly seconds: number;
}

/** No service understands more at once. */
const mostSeconds = 60;

/**
 * Records once. However and whenever that ends, also while the user is still asked for the microphone, it is free again
 * at once.
 */
export class SpeechRecorder {
  readonly changes = new ChangeNotifier();
  status: 'starting' | 'recording' | 'refused' | 'failed' | 'over' = 'starting';
  elapsedSeconds = 0;
  private microphone: OpenMicrophone | null = null;
  private cancelTick: Cancel = () => {};

  /** `onFull` is called when there is no room for more, and the recording should be stopped. */
  constructor(
    private readonly device: Pick<Device, 'clock' | 'microphone'>,
    private readonly onFull: () => void,
  ) {}

  /** Opens the microphone and records. `status` tells what has come of it. */
  async start(): Promise<void> {
    const microphone = await this.device.microphone.open().catch(() => null);
    const isOpen = microphone !== null && microphone !== 'refused';
    if (this.status === 'over') {
      if (isOpen) microphone.cancel();
      return;
    }
    if (isOpen) {
      this.microphone = microphone;
      this.tick();
    }
    this.change(isOpen ? 'recording' : (microphone ?? 'failed'));
  }

  /** Ends the recording and gives it. Null when nothing was recorded. */
  async stop(): Promise<SpeechRecording | null> {
    const { microphone, elapsedSeconds: seconds } = this;
    this.end();
    // The first moment of a recording holds nothing that could be decoded.
    const samples = await microphone?.finish().catch(() => null);
    return samples ? { wav: writeWav(samples.subarray(0, mostSeconds * samplesPerSecond)), seconds } : null;
  }

  cancel(): void {
    this.microphone?.cancel();
    this.end();
  }

  private end(): void {
    this.microphone = null;
    this.cancelTick();
    this.change('over');
  }

  private tick(): void {
    this.cancelTick = this.device.clock.after(1000, () => {
      this.elapsedSeconds++;
      this.changes.notify();
      if (this.elapsedSeconds < mostSeconds) this.tick();
      else this.onFull();
    });
  }

  private change(status: SpeechRecorder['status']): void {
    this.status = status;
    this.changes.notify();
  }
}
