import type { JsonObject } from '../../../base/text/json_object.ts';
import { findRecords } from '../../records/find_records.ts';
import { readLocalItem } from '../../records/local_items.ts';
import type { Question } from '../question.ts';
import { sentObjects } from '../sent_data.ts';
import { changeNote, findNotes } from './notes.ts';
import { changeRecord } from './tracker_records.ts';

/** Answers a question about notes or records, or reads a change, which the user has to confirm. */
export function localDataOperation(question: Question, body: JsonObject): object {
  const items = sentObjects(body.items).map(readLocalItem);
  const isNote = body.domain === 'note';
  if (body.mode === 'query')
    return isNote ? findNotes(question, items) : findRecords(question.text, items, question.now);
  return isNote ? changeNote(question, items) : changeRecord(question, items);
}
