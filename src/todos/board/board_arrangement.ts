/** How the user has arranged the columns of the board for now. The page keeps it while another view is shown. */
export class BoardArrangement {
  /** None: all are shown. */
  chosenKeys: ReadonlySet<string> = new Set();
  focusedKey: string | null = null;
  order: readonly string[] = [];
  /** Columns by their key, and their sections. */
  readonly folded = new Set<string>();
}
