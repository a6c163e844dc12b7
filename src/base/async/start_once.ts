/** A start that all callers share. After a failed one the next call tries again. */
export class StartOnce<T = void> {
  private started: Promise<T> | null = null;

  constructor(private readonly start: () => Promise<T>) {}

  run(): Promise<T> {
    this.started ??= this.start().catch(error => {
      this.started = null;
      throw error;
    });
    return this.started;
  }
}
