/*
 * A gallery screen for trying out the title field without a real form. TrialState plays the form
 * and keeps its dates in memory: typed words go from the field to the controller, which hands back
 * dates through onRecognised. The rows below then show the day, the time, the repetition and the
 * title that would be stored.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { type FormDates, noDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { sheetRepeatLabel } from '../../events/texts/repeat_text.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { SmartDateTextController } from './smart_date_text_controller.ts';
import { SmartTitleField } from './smart_title_field.tsx';
import styles from './typed_dates_screen.module.css';

export const screen: RegisteredScreen = {
  title: '标题中的日期',
  views: {
    试一试: () => <Trial text="" />,
    单次: () => <Trial text="明天晚上8点开会" />,
    重复: () => <Trial text="每周一、三、五早上7点到8点半去公园跑步" />,
    长标题: () => (
      <Trial text="下周三下午两点半和设计师、产品经理一起过一遍新版日历的交互稿，记得带上上次评审的修改意见，会后晚上7点聚餐" />
    ),
  },
};

interface TrialProps {
  readonly text: string;
  readonly clock: Clock;
  readonly settings: AppSettings;
}

class TrialState extends ViewState<TrialProps> {
  /**
   * Has to stand before the title: fields are set in order, and the controller asks for the dates
   * as soon as it is created.
   */
  dates: FormDates = noDates;
  readonly title = new SmartDateTextController({
    ...this.props,
    dates: () => this.dates,
    onRecognised: dates =>
      this.update(() => {
        this.dates = dates;
      }),
  });

  constructor(props: TrialProps) {
    super(props);
    // Goes in as if typed, so that its words fill the dates; setText would take them as no news.
    // An empty text changes no dates.
    this.title.onTextChanged(props.text);
  }

  override start(): void {
    // Not every change of the text reaches onRecognised, yet the row with the stored title depends
    // on each one.
    this.listen(this.title.revision, () => this.update());
  }
}

function Trial({ text }: Pick<TrialProps, 'text'>) {
  const { clock } = useService(deviceKey);
  const { title, dates } = useViewState(TrialState, { text, clock, settings: useService(appSettingsKey) });
  const { start, end, allDay, recurrence } = dates;
  return (
    <main className={styles.page}>
      <CardShell className={styles.title}>
        <SmartTitleField title={title} placeholder="明天晚上8点开会 / 每周三早上跑步" autoFocus />
      </CardShell>
      <SettingsGroup>
        <SettingsRow title="日期" trailing={start ? fullDayText(start) : '无'} />
        <SettingsRow
          title="时间"
          trailing={allDay ? '全天' : start && end ? `${timeText(start)} – ${timeText(end)}` : '无'}
        />
        <SettingsRow title="重复" trailing={sheetRepeatLabel(recurrence, dates)} />
        <SettingsRow title="保存的标题" trailing={title.titleWithoutDates || '无'} />
      </SettingsGroup>
    </main>
  );
}

/**
 * Skips the ten characters of the date and the T, and takes the five of hour and minute: 20:00 for
 * eight in the evening.
 */
function timeText(time: DateTime): string {
  return time.toIso().slice(11, 16);
}
