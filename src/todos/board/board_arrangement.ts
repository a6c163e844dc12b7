/** How the user has arranged the board and the lists for now. The page keeps it while another view is shown. */
export class BoardArrangement {
  /** None: all are shown. */
  chosenKeys: ReadonlySet<string> = new Set();
  focusedKey: string | null = null;
  order: readonly string[] = [];
  /** Columns by their key, and their sections. */
  readonly folded = new Set<string>();
  /** Groups of the lists. */
  foldedGroups: ReadonlySet<string> = new Set();
}
