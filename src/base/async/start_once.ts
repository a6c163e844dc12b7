/** Runs a start only once, however many callers wait for it. After a failed start the next call tries again. */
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
