/*
 * Drives TagPickerState without rendering anything. One helper builds a picker over a replaceable
 * list of tags, with a mock in place of the closing callback, so a picker goes on working after it
 * has answered and one test can collect several answers. The tests then press, search, create,
 * edit and rename, and compare the answers and a text form of the chips.
 */
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { OpenLayers } from '../dialogs/open_layers.ts';
import { Presenter } from '../dialogs/presenter.ts';
import { ToastCenter } from '../feedback/toast_center.ts';
import { type TagPickerOptions, TagPickerState } from './tag_picker.ts';
import type { TagPickerItem } from './tag_picker_item.ts';

/**
 * Key and label are equal here, which the picker's rename takes to mean a tag without an id.
 */
const named = (...names: string[]): TagPickerItem[] => names.map(name => ({ key: name, label: name }));

function openPicker(tags: readonly TagPickerItem[], options: Partial<TagPickerOptions> = {}) {
  // The list sits in an object so that a test can replace it; the picker sees the new one when it
  // next calls tags().
  const store = { tags };
  const toasts = new ToastCenter(new ManualClock(0), () => null);
  const presenter = new Presenter(new OpenLayers());
  const onChoose = vi.fn();
  const picker = new TagPickerState({ tags: () => store.tags, ...options, toasts, presenter, onChoose });
  const press = (label: string) => {
    const tag = picker.shownTags.find(shown => shown.label === label);
    if (tag) picker.press(tag);
  };
  // Chosen chips stand in brackets, as in "[工作] 家庭", so one string checks order and choice
  // together.
  const shown = () =>
    picker.shownTags.map(({ label, selected }) => (selected ? `[${label}]` : label)).join(' ');
  return { picker, store, toasts, presenter, press, shown, answers: () => onChoose.mock.calls.flat() };
}

test('one tag is chosen by a press, and given up by another one', () => {
  // A single choice is answered without being stored: 工作 is still chosen after the first press, so
  // pressing it gives the empty list.
  const { press, answers } = openPicker(named('工作', '家庭'), { value: ['工作'] });
  press('家庭');
  press('工作');
  expect(answers()).toEqual([['家庭'], []]);
});

test('several tags are confirmed together, also those that are not in the list', () => {
  const tags = [{ key: 'a', otherKeys: ['a2'], label: '工作' }, ...named('家庭')];
  // 工作 is chosen through its other key a2, and gone counts although no chip has it, hence 2.
  // Unpressing 工作 drops a2; pressing it again adds its main key a at the end.
  const { picker, press, shown, answers } = openPicker(tags, { multiple: true, value: ['a2', 'gone'] });
  expect([shown(), picker.selectedCount]).toEqual(['[工作] 家庭', 2]);
  press('家庭');
  press('工作');
  picker.confirm();
  press('工作');
  picker.confirm();
  picker.clear();
  expect(answers()).toEqual([['gone', '家庭'], ['gone', '家庭', 'a'], []]);
});

test.each([
  ['joins the chosen ones', true, ['工作', '出差']],
  ['takes the place of the chosen one', false, ['出差']],
])('a new tag %s', async (_, multiple, expected) => {
  const onCreate = async (name: string) => name;
  const { picker, answers } = openPicker(named('工作'), { multiple, value: ['工作'], onCreate });
  picker.search('  ');
  expect(picker.newName).toBe('');
  picker.search(' 出差 ');
  expect(picker.newName).toBe('出差');
  await picker.create();
  expect(answers()).toEqual([expected]);
});

test('a tag that cannot be created leaves the picker open and usable', async () => {
  const fails = () => Promise.reject(new Error('disk full'));
  const { picker, toasts, answers } = openPicker(named('工作'), { onCreate: fails, multiple: true });
  picker.search('工作');
  await picker.create();
  expect(toasts.toast.value?.text).toBe('标签已存在');

  picker.search('出差');
  // Not awaited yet: create is busy before its first await, so the confirm that follows is dropped
  // and no answer is recorded.
  const creating = picker.create();
  picker.confirm();
  await creating;
  expect([toasts.toast.value?.text, picker.isBusy, answers()]).toEqual(['创建标签失败，请重试', false, []]);
});

test('tags stay in their places while they are edited, and a deleted one is not chosen any more', async () => {
  const first = named('工作', '家庭', '出差');
  const { picker, store, shown } = openPicker(first, {
    multiple: true,
    value: ['工作', '出差'],
    onEdit: async () => {
      // 家庭 and 出差 had places 1 and 2, and the unknown 报销 gets 3, so the old order wins over the
      // store's.
      store.tags = named('报销', '出差', '家庭');
    },
  });
  if (first[0]) await picker.edit(first[0]);
  expect([shown(), picker.selectedCount]).toEqual(['家庭 [出差] 报销', 1]);
});

test('a renamed tag stays chosen where its name is all that it has', async () => {
  const { picker, presenter, store, shown } = openPicker(named('工作', '家庭'), {
    value: ['工作'],
    onRename: async (_, name) => {
      store.tags = named(name, '家庭');
      return true;
    },
  });
  // Awaiting this at once would never end, because the rename waits for the dialog that is
  // answered below.
  const renaming = picker.rename({ key: '工作', label: '工作' });
  const dialog = presenter.layers[0]?.content;
  if (dialog?.kind === 'textInput') dialog.answer('公司');
  await renaming;
  expect(shown()).toBe('[公司] 家庭');
});
