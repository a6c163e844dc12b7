/*
 * Checks how the drag layer chooses among nested places and in which order it shows, hides and
 * runs drops. Each test opens a new board whose drops write to a shared list: '+' for shown, '-'
 * for hidden, and a sentence for carried out.
 */
import { expect, test } from 'vitest';
import { DragKind, DragLayer, type Drop } from './drag_layer.ts';

const card = new DragKind<string>('card');
const column = new DragKind<number>('column');
const here = { left: 0, top: 0 };

/** A board on which each column takes cards, but not into itself, and the board takes whatever is left. */
function openBoard() {
  const layer = new DragLayer();
  const told: string[] = [];
  const drop = (key: string, payload: unknown): Drop => ({
    key,
    label: key,
    show() {
      told.push(`+${key}`);
      return () => told.push(`-${key}`);
    },
    run: () => told.push(`${payload} to ${key}`),
  });
  for (const name of ['A', 'B']) {
    // The payload is the name of the column that the card comes from, so A refuses 'A' and the
    // board around it is asked.
    layer.addTarget(name, card, from => (from === name ? null : drop(name, from)));
  }
  const removeBoard = layer.addTarget('board', card, from => drop('board', from));
  const pickUp = () => layer.pickUp({ kind: card, payload: 'A', label: '', card: () => null });
  return { layer, told, pickUp, removeBoard };
}

test('the innermost place that takes a card is shown once, and gets it', async () => {
  const { layer, told, pickUp } = openBoard();
  pickUp();
  // Over A the board takes the card, then B does. The second B has the same target and key, so
  // nothing is shown again.
  for (const place of ['A', 'B', 'B']) layer.moveTo(here, [place, 'board']);
  expect(layer.drop?.label).toBe('B');
  await layer.letGo();
  // The mark is gone before the drop runs.
  expect(told).toEqual(['+board', '-board', '+B', '-B', 'A to B']);
  expect([layer.dragged, layer.drop]).toEqual([null, null]);
});

test('what is called off, or let go where nothing takes it, changes nothing', async () => {
  const { layer, told, pickUp, removeBoard } = openBoard();
  pickUp();
  layer.moveTo(here, ['B']);
  layer.cancel();
  await layer.letGo();
  expect(told).toEqual(['+B', '-B']);

  removeBoard();
  pickUp();
  layer.moveTo(here, ['A', 'board']);
  await layer.letGo();
  // B takes only cards, so a thing of another kind finds no drop there.
  layer.pickUp({ kind: column, payload: 1, label: '', card: () => null });
  layer.moveTo(here, ['B']);
  expect(layer.drop).toBe(null);
  expect(told).toHaveLength(2);
});
