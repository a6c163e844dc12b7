/** What a notice says that the page shows outside its window. */
export interface PageNotice {
  /** A notice replaces an earlier one with the same id. */
  readonly id: string;
  /** Shared by notices of which a phone shows only the newest. */
  readonly series?: string | undefined;
  readonly title: string;
  readonly body: string;
  /** Whether it stays until it is answered. */
  readonly isLasting: boolean;
  /** Says what a press opens and when it was due: on a phone the page may be gone by then. */
  readonly payload: string;
  readonly time: number;
}
