export interface ClipboardContent {
  readonly text: string;
  readonly html?: string;
}

export interface Clipboard {
  /** What was last copied in this window, by the user or by the app. */
  readonly copiedHere: string;
  /** Whether the user can allow it to be read without a press each time. */
  canBeWatched(): Promise<boolean>;
  /** Fails when the user does not allow it, and while another window is in front. */
  read(): Promise<ClipboardContent | null>;
  write(content: ClipboardContent): Promise<void>;
}
