export const samplesPerSecond = 16_000;

/** A microphone that records until one of these is called, which also releases it. */
export interface OpenMicrophone {
  /** Ends the recording and gives it as samples between -1 and 1. */
  finish(): Promise<Float32Array>;
  cancel(): void;
}

export interface Microphone {
  /** Whether there is a microphone, as far as that can be known without asking the user. */
  isThere(): Promise<boolean>;
  /** Begins to record; asks the user where that is necessary. Fails without a microphone, or when it does not work. */
  open(): Promise<OpenMicrophone | 'refused'>;
}
