/*
 * Drives the form of a shift kind without a view, from rest to shift and back.
 */
import { expect, test } from 'vitest';
import { ClockTime } from '../../../base/time/clock_time.ts';
import { noShiftColor, ShiftKind } from '../plan/shift_kind.ts';
import { ShiftKindEditorState } from './shift_kind_editor.ts';

test('a rest becomes a shift only with a name, and a shift a rest that keeps its place', () => {
  const rest = new ShiftKind({ id: 5, name: '跳过', color: 0, index: 2, skip: true });
  const form = new ShiftKindEditorState({ kind: rest });
  form.setSkip(false);
  // The name 跳过 of a rest is not taken over, so finish refuses until a name is typed.
  expect([form.finish(), form.nameError]).toEqual([null, '请输入班次名称']);
  form.setName(' 夜班 ');
  // Only the end is set. The start becomes eight hours earlier, 22:30, and the colour 0 gives way
  // to the first colour.
  form.setEnd(new ClockTime(6, 30));
  const shift = form.finish();
  expect(shift).toEqual(
    new ShiftKind({
      ...{ id: 5, name: '夜班', color: 0xffef4444, index: 2 },
      ...{ start: new ClockTime(22, 30), end: new ClockTime(6, 30) },
    }),
  );

  const again = new ShiftKindEditorState({ kind: shift });
  again.setSkip(true);
  expect(again.finish()).toMatchObject({ id: 5, name: '跳过', color: noShiftColor, index: 2, skip: true });
});
