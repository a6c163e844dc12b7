import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { TermChange } from '../data/fit_to_term.ts';
import type { Timetable } from '../data/timetable.ts';

export interface TermEditorOptions {
  /** The term to edit. Without it a new one is begun. */
  readonly term?: Timetable | undefined;
  /** Takes the edited term in place of the store, with what becomes of the periods that it had. */
  readonly save?: ((term: Timetable, change: TermChange) => void) | undefined;
  /** Whether a period can be put into a break. If not said, false. */
  readonly insertsPeriods?: boolean;
}

export interface TermEditorInput extends TermEditorOptions {
  /** Gets null when nothing was saved. */
  readonly onClosed: (term: Timetable | null) => void;
}

export const termEditorPageKey = new PageKey<TermEditorInput>('term_editor');

/** Opens the form of a term. Gives the saved term, or null when the user turned away or deleted it. */
export function openTermEditor(
  services: Services,
  options: TermEditorOptions = {},
): Promise<Timetable | null> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(termEditorPageKey, { ...options, onClosed });
  });
}
