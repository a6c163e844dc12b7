/*
 * Measures the state behind the notes page without a browser: listing and counting 3,000 notes,
 * then searching them for one letter. The notes are created in a single change and the search is
 * prepared beforehand, so neither is part of the times.
 */
import { createTestDevice } from '../host/testing/test_device.ts';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import { NotesPageState } from '../src/notes/page/notes_page.ts';
import { Note } from '../src/notes/store/note.ts';
import { noteManagerKey } from '../src/notes/store/note_manager.ts';
import type { Bench } from './harness.ts';

export const bench: Bench = async measure => {
  await using device = await createTestDevice();
  const services = await startServices(device);
  const notes = services.get(noteManagerKey);
  await notes.whenLoaded();
  const line = '<p>今天我们去西湖边散步，然后讨论了项目计划和家庭预算，下周要准备体检报告</p>';
  await notes.change(edit => {
    for (let number = 0; number < 3000; number++) {
      // The remainder spreads the tags evenly: note 3 gets 工作, note 4 gets 家庭 and note 5 the empty
      // one.
      edit.createNote(
        new Note({ title: `${number}`, content: line.repeat(20), tag: ['工作', '家庭', ''][number % 3] }),
      );
    }
  });
  await notes.prepareSearch();

  const page = new NotesPageState({ services, isSinglePane: false });
  await measure('3,000 notes listed and counted', () => {
    page.selectView('all');
    return page.counts.ofView('last7Days');
  });
  await measure('a letter searched in all of them', () => {
    // Emptying the search first makes the letter a new search in each round. It occurs in every
    // note, so this is the case with the most results.
    page.search('');
    page.search('湖');
  });
};
