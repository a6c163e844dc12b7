/** How the user has arranged the board and the lists for now. The page keeps it while another view is shown. */
export class BoardArrangement {
  /** Keys of the columns that are shown. None: all of them. */
  chosenKeys: ReadonlySet<string> = new Set();
  focusedKey: string | null = null;
  order: readonly string[] = [];
  /** Keys of the folded columns and of their folded sections. */
  readonly folded = new Set<string>();
  /** Keys of the folded groups in the lists. */
  foldedGroups: ReadonlySet<string> = new Set();
}
