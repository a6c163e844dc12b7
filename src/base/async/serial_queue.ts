/** Runs jobs one after the other. A job that fails fails only its caller; the next one runs all the same. */
export class SerialQueue {
  private tail: Promise<void> = Promise.resolve();

  run<T>(job: () => T | Promise<T>): Promise<T> {
    const result = this.tail.then(() => job());
    this.tail = result.then(
      () => {},
      () => {},
    );
    return result;
  }
}
