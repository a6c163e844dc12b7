import { ManualClock } from '../host/testing/manual_clock.ts';
import { DateTime } from '../src/base/time/date_time.ts';
import { noDates } from '../src/calendar_core/typed_dates/form_dates.ts';
import { SmartDateTextController } from '../src/form_parts/typed_dates/smart_date_text_controller.ts';
import type { Bench } from './harness.ts';

const title = '每周一、三、五早上7点到8点半和老王一起去公园跑步，记得带水和毛巾，跑完后10点回公司开会';

export const bench: Bench = async measure => {
  let dates = noDates;
  const controller = new SmartDateTextController({
    clock: new ManualClock(DateTime.wall(2026, 5, 13, 10).instant),
    settings: { aiSmartDateParseEnabled: true, aiStripDateFromTitle: true },
    dates: () => dates,
    onRecognised: typed => {
      dates = typed;
    },
  });
  const press = (length: number) => {
    controller.onTextChanged(title.slice(0, length));
    return controller.spans;
  };

  let length = title.length;
  await measure(
    'one key at the end of a long title',
    () => press(length === title.length ? --length : ++length),
    101,
  );
  await measure(`a title of ${title.length} keys`, () => {
    for (let count = 0; count <= title.length; count++) press(count);
  });
};
