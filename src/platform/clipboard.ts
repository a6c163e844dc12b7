export interface ClipboardContent {
  readonly text: string;
  readonly html?: string;
}

export interface Clipboard {
  read(): Promise<ClipboardContent | null>;
  write(content: ClipboardContent): Promise<void>;
}
