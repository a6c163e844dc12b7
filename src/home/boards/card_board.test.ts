/*
 * Runs `CardBoard` with both of its forms against the preferences of a test device. Most tests
 * write stored text first, load a board from it, act on it, and then compare what the preferences
 * hold. Saves are queued and not awaited by the methods that start them, so `finishWrites` has to
 * come before a look at the stored text or at `error`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noUsageEvents } from '../../app_state/usage_events.ts';
import type { BoardForm } from './board_form.ts';
import { WidgetBoardItem } from './board_item.ts';
import { CardBoard } from './card_board.ts';
import { monthBoardForm } from './month_board_form.ts';
import { overviewBoardForm } from './overview_board_form.ts';

let device: TestDevice;
beforeEach(async () => {
  device = await createTestDevice();
});
afterEach(() => device.dispose());

/**
 * `load` of the board only starts a save when the stored form is outdated. Waiting for the queue
 * here lets tests see the replaced text at once.
 */
async function load<Kind extends string>(form: BoardForm<Kind>, usage = noUsageEvents) {
  const board = new CardBoard(form, device.preferences, usage);
  await board.load();
  await board.finishWrites();
  return board;
}

const idsOf = (board: CardBoard<string>) => board.items.map(({ id }) => id).join(' ');

/** The cards `todo.small dates.medium` as both boards store them. */
function itemsText(ids: string): string {
  return JSON.stringify(ids.split(' ').map(id => ({ kind: id.split('.')[0], size: id.split('.')[1] })));
}

/**
 * The keys are spelled out, so that a changed key in the form fails here instead of leaving stored
 * boards unread.
 */
const layoutKey = 'overview_widget_layout_v1';
const optionsKey = 'overview_widget_options_v1';

// Each row gives the preferences before and after loading. In the second, the settings of
// `analogClock.medium` are copied to `analogClock.small` and the old entry stays; those of
// `almanac.small` are carried over too, though no such card is laid out. In the third,
// `flipClock.small` would become `flipClock.medium`, so only the one that already had that size
// stays, in its own place.
test.each([
  ['nothing is written for a new user', {}, {}],
  [
    'a card whose size is gone gets another one, with its settings',
    {
      [layoutKey]: `{"version":1,"items":${itemsText('analogClock.medium')}}`,
      [optionsKey]: '{"version":1,"items":{"analogClock.medium":{"dial":2},"almanac.small":{"hours":false}}}',
    },
    {
      [layoutKey]: '{"version":2,"items":[{"kind":"analogClock","size":"small"}]}',
      [optionsKey]:
        '{"version":2,"items":{"analogClock.medium":{"dial":2},"almanac.small":{"hours":false},' +
        '"analogClock.small":{"dial":2},"almanac.large":{"hours":false}}}',
    },
  ],
  [
    'of two that become the same one stays; what only a newer version can draw is kept',
    {
      [layoutKey]: `{"version":2,"items":${itemsText(
        'flipClock.small calendar.extraLarge habits.small flipClock.medium todo.huge calendar.medium calendar.small',
      )}}`,
    },
    {
      [layoutKey]: `{"version":2,"items":${itemsText('habits.small flipClock.medium todo.huge calendar.medium calendar.small')}}`,
      [optionsKey]: '{"version":2,"items":{}}',
    },
  ],
  [
    'an empty board stays empty',
    { [layoutKey]: '{"version":2,"items":[]}' },
    { [layoutKey]: '{"version":2,"items":[]}' },
  ],
])('我的主页: %s', async (_, stored, expected) => {
  await device.preferences.write(stored);
  await load(overviewBoardForm);
  // Compares all preferences, so a key written without need fails the test as well.
  expect(device.preferences.all).toEqual(expected);
});

const monthKey = 'almanacWidgetLayout.v1';
const olderKey = 'almanac_card_configs';

test.each([
  [
    'the cards from before they could be laid out',
    {
      [olderKey]: '[{"type":"weather","order":0},{"type":"date","enabled":false},{"type":"tools","order":1}]',
    },
    `{"version":2,"calendarLast":false,"items":${itemsText(
      'weather.medium agenda.medium tools.medium almanac.medium upcoming.medium',
    )}}`,
  ],
  [
    'the first version hides cards, and has the agenda apart',
    {
      [monthKey]:
        '{"version":1,"calendarLast":true,"agendaSize":"small","options":{"festivals.large":{"terms":false}},"items":' +
        '[{"kind":"agenda"},{"kind":"date"},{"kind":"todo","size":"small","hidden":true},{"kind":"festivals","size":"large"}]}',
    },
    `{"version":2,"calendarLast":true,"options":{"festivals.large":{"terms":false}},"items":${itemsText(
      'date.medium festivals.large agenda.medium',
    )}}`,
  ],
  [
    'sizes that a kind does not have here; those of a newer version are kept',
    {
      [monthKey]: `{"version":2,"items":${itemsText('almanac.extraLarge calendar.large tools.small todo.huge')}}`,
    },
    `{"version":2,"calendarLast":false,"items":${itemsText('almanac.extraLarge calendar.small tools.medium todo.huge')}}`,
  ],
])('月历: %s', async (_, stored, expected) => {
  await device.preferences.write(stored);
  const board = await load(monthBoardForm);
  // Saves even if `load` found nothing to replace, so that every row has a text to compare.
  board.save();
  await board.finishWrites();
  expect(device.preferences.all).toEqual({ ...stored, [monthKey]: expected });
});

test.each([
  [overviewBoardForm, layoutKey, 'calendar.large'],
  [monthBoardForm, monthKey, 'date.medium'],
])(
  'a board of a newer version stays as it is until the user changes something, and is kept then',
  async (form, key, first) => {
    vi.spyOn(console, 'error').mockReturnValue();
    const text = `{"version":3,"items":${itemsText('todo.large')}}`;
    await device.preferences.write({ [key]: text });
    const board: CardBoard<string> = await load(form as BoardForm<string>);
    expect(idsOf(board)).toMatch(new RegExp(`^${first} `));
    expect(device.preferences.all).toEqual({ [key]: text });

    board.remove(board.items[0] as WidgetBoardItem);
    await board.finishWrites();
    // The first change replaces the text under its own key; the newer text must then be found
    // under some other key, whichever that is.
    const { [key]: written, ...others } = device.preferences.all;
    expect(written).not.toBe(text);
    expect(Object.values(others)).toContain(text);
  },
);

test('a card that only a newer version knows keeps its place through all that happens to the others', async () => {
  const cards = 'calendar.large agenda.large todo.medium habits.medium dates.medium notes.medium';
  await device.preferences.write({ [layoutKey]: `{"version":2,"items":${itemsText(cards)}}` });
  const record = vi.fn();
  const board = await load(overviewBoardForm, { record });
  const stored = () => {
    const { items } = JSON.parse(device.preferences.getString(layoutKey) ?? '');
    return items.map(({ kind }: WidgetBoardItem) => kind).join(' ');
  };
  // `habits` is not among the seen items, so the fourth is `dates`. These objects stay usable
  // after moves, because the board compares ids.
  const [calendar, agenda, todo, dates, notes] = board.items as WidgetBoardItem<'calendar'>[];
  if (!calendar || !agenda || !todo || !dates || !notes) throw new Error('cards are missing');
  expect(idsOf(board)).not.toContain('habits');

  board.move(notes, -1);
  board.reorder([todo, notes, calendar, agenda, dates].map(({ id }) => id));
  board.reorder([todo, todo, calendar, agenda, dates].map(({ id }) => id));
  board.resize(dates, 'small');
  await board.finishWrites();
  expect(stored()).toBe('todo notes calendar habits agenda dates');

  board.remove(todo);
  const undo = board.remove(notes);
  undo();
  // The second undo finds the card on the board and does nothing, so neither a double card nor a
  // second event appears.
  undo();
  await board.finishWrites();
  expect(stored()).toBe('notes calendar habits agenda dates');
  expect(record.mock.calls.map(([, { card, action }]) => `${action} ${card}`)).toEqual([
    'resize dates',
    'remove todo',
    'remove notes',
    'undo_remove notes',
  ]);
  // The resize is the first event, since moving and reordering report nothing. `size` is the new
  // size.
  expect(record.mock.calls[0]).toEqual([
    'vornix_card_action',
    {
      surface: 'my_overview',
      card: 'dates',
      size: 'small',
      action: 'resize',
      card_placement: 'my_overview.dates',
      card_operation: 'my_overview.dates.resize',
      previous_size: 'medium',
    },
  ]);
});

test('settings belong to a size; another size begins with them, and two that change places keep their own', async () => {
  const board = await load(monthBoardForm);
  const small = new WidgetBoardItem('analogClock', 'small');
  const large = new WidgetBoardItem('analogClock', 'large');
  // `add` refuses a card that is already there as well as a size that its kind does not have on
  // this board.
  expect([
    board.add(small),
    board.add(small),
    board.add(new WidgetBoardItem('analogClock', 'medium')),
  ]).toEqual([true, false, false]);
  board.setOptions(small, { dial: 2 });
  expect(board.resize(small, 'large')?.id).toBe('analogClock.large');
  expect(board.optionsOf(large)).toEqual({ dial: 2 });

  board.setOptions(large, { dial: 3 });
  // The small card comes back with `dial` 2, as settings outlive their card.
  board.add(small);
  const before = idsOf(board);
  expect(board.resize(small, 'large')?.id).toBe('analogClock.large');
  expect(idsOf(board)).toBe(before);
  // With swapping allowed the two cards trade places, large before small becoming small before
  // large. The settings are not copied, since both ids have a card.
  board.resize(small, 'large', true);
  await board.finishWrites();
  // A second board on the same preferences shows that order and settings were really stored.
  const again = await load(monthBoardForm);
  expect(idsOf(again)).toMatch(/analogClock.small analogClock.large$/);
  expect([again.optionsOf(small), again.optionsOf(large)]).toEqual([{ dial: 2 }, { dial: 3 }]);
});

test('a failed save is told until one succeeds; an older one has no say', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const board = await load(overviewBoardForm);
  const write = vi.spyOn(device.preferences, 'write').mockRejectedValue(new Error('full'));
  board.reset();
  await board.finishWrites();
  expect(board.error).toBe('布局未能保存，请重试');

  write.mockRestore();
  // Only the first of the two queued writes fails. Its result is ignored because a later save has
  // begun, and the success of that one clears the message.
  vi.spyOn(device.preferences, 'write').mockRejectedValueOnce(new Error('full'));
  board.save();
  board.save();
  await board.finishWrites();
  expect(board.error).toBe(null);
});
