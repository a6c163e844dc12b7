export interface ClipboardContent {
  readonly text: string;
  readonly html?: string;
}

export interface Clipboard {
  /** The text that was last copied in this window, by the user or by the app. */
  readonly copiedHere: string;
  /** Whether the clipboard can be read without a press each time, or the user could allow that. */
  canBeWatched(): Promise<boolean>;
  /** Reads the clipboard. Fails when the user does not allow it, and while another window is in front. */
  read(): Promise<ClipboardContent | null>;
  write(content: ClipboardContent): Promise<void>;
}
