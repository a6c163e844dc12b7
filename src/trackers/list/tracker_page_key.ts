import { PageKey } from '../../app_state/page_opener.ts';

/** A tracker item that is being opened, and the record of it that is looked for. */
export interface OpenedTracker {
  readonly name: string;
  readonly recordId?: string | undefined;
}

export const trackerPageKey = new PageKey<OpenedTracker>('tracker');
