import { createTestDevice, type TestDevice } from '../host/testing/test_device.ts';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import type { Services } from '../src/app_state/services.ts';
import { eventManagerKey } from '../src/events/store/event_manager.ts';
import { overviewSummaryOf } from '../src/home/rows/overview_summary.ts';
import { newSpecialDay } from '../src/special_days/form/special_day_event.ts';
import { todoManagerKey } from '../src/todos/changes/todo_manager.ts';
import { recordManagerKey } from '../src/trackers/data/record_manager.ts';
import { type Bench, printMedian } from './harness.ts';
import { manyRecords } from './many_records.ts';
import { manyTodos } from './many_todos.ts';
import { usualEvents } from './usual_events.ts';

const runs = 7;

/** How long it takes to find what the cards of 我的主页 list, with 10,000 events, 5,000 todos and 20,000 records. */
export const bench: Bench = async measure => {
  // The device is replaced at each reopening, which a constant declared with "await using" would
  // not allow. It is therefore disposed of by hand at the end.
  let device = await createTestDevice();
  let services = await startServices(device);
  await fill(device, services);

  const firstTimes: number[] = [];
  for (let run = 0; run < runs; run++) {
    device = await device.reopen();
    services = await startServices(device);
    // The start of the services lies outside the timed work.
    firstTimes.push(timeOf(() => readAll(services)));
  }
  printMedian('all parts, asked for the first time', firstTimes);
  await measure('asked again', () => readAll(services));

  const todos = services.get(todoManagerKey);
  const changes: number[] = [];
  for (const { id } of todos.sortedTodos().slice(0, 30)) {
    // The change itself is awaited before the clock starts, so the time is that of reading all
    // parts again after it.
    await todos.updateTodo(id, todo => todo.copyWith({ isCompleted: true }));
    changes.push(timeOf(() => readAll(services)));
  }
  printMedian('all parts after a ticked todo', changes);
  await device.dispose();
};

function readAll(services: Services): void {
  // Reading a value is what asks for the part. The result is dropped, as the time alone matters
  // here.
  for (const part of Object.values(overviewSummaryOf(services))) void part.value;
}

function timeOf(work: () => void): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}

async function fill({ clock }: TestDevice, services: Services): Promise<void> {
  const { today } = clock;
  const specialDays = Array.from({ length: 120 }, (_, number) => {
    // The dates go back in steps of 97 days, from today to 11,543 days ago, which is more than 31
    // years.
    const { year, month, day } = today.addDays(-number * 97);
    // Every fourth date is marked as lunar with the same three numbers. Number 4, for example, is
    // a lunar anniversary whose numbers come from the day 388 days ago.
    const date = { year, month, day, isLunar: number % 4 === 0, isLeapMonth: false };
    const kind = (['birthday', 'anniversary', 'countdown'] as const)[number % 3] ?? 'birthday';
    // Where no special day comes back, an empty list stands in, which flat() removes below.
    return newSpecialDay(kind, { name: `${number}`, date }, today) ?? [];
  });
  await services.get(eventManagerKey).addEventList([...usualEvents(10_000), ...specialDays.flat()]);
  await services.get(todoManagerKey).change(edit => {
    for (const todo of manyTodos(today)) edit.addTodo(todo);
  });
  await services.get(recordManagerKey).createRecords(manyRecords(today));
}
