export const samplesPerSecond = 16_000;

/** It hears until one of these is called, and is free again at once. */
export interface OpenMicrophone {
  /** What it has heard, as samples between -1 and 1. */
  finish(): Promise<Float32Array>;
  cancel(): void;
}

export interface Microphone {
  /** As far as can be known without asking the user. */
  isThere(): Promise<boolean>;
  /** Asks the user where that is necessary. Fails when there is none, or when it does not work. */
  open(): Promise<OpenMicrophone | 'refused'>;
}
