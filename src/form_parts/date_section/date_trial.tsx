/*
 * Renders a page on which a title and a date section work together without a form around them.
 * Dates recognised in the title fill the section, and the title controller can ask the section for
 * its dates through a callback. The view state owns both and listens to both, so the summary and
 * the title without its dates, shown at the bottom, follow a change on either side. Reminders
 * appear for events only.
 */
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { deviceKey } from '../../app_state/device_services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { type UsageEvents, usageEventsKey } from '../../app_state/usage_events.ts';
import type { Clock } from '../../base/time/clock.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { SmartDateTextController } from '../typed_dates/smart_date_text_controller.ts';
import { SmartTitleField } from '../typed_dates/smart_title_field.tsx';
import { DateSectionState } from './date_section.ts';
import { DateSection } from './date_section.tsx';
import { dateSummary } from './date_summary.ts';
import styles from './date_trial.module.css';
import { ReminderRow } from './reminder_row.tsx';

interface DateTrialInput {
  readonly kind: 'event' | 'todo';
  /** Sets up the section at the start. */
  readonly prepare: ((section: DateSectionState) => void) | undefined;
  readonly clock: Clock;
  readonly settings: AppSettings;
  readonly usage: UsageEvents;
}

class DateTrialState extends ViewState<DateTrialInput> {
  readonly section = new DateSectionState(this.props);
  readonly title: SmartDateTextController;

  constructor(props: DateTrialInput) {
    super(props);
    if (props.kind === 'event' || props.prepare) this.section.begin();
    props.prepare?.(this.section);
    this.title = new SmartDateTextController({
      ...props,
      // A function, not a value: the controller gets the dates as they are when it asks, including
      // those chosen in the section after the title was created.
      dates: () => this.section.formDates,
      onRecognised: dates => this.section.fill(dates),
    });
  }

  override start(): void {
    // The section and the title announce their changes separately. Without either of these the
    // caption, or the button that adds a date, could show an old state.
    this.listen(this.section, () => this.update());
    this.listen(this.title.revision, () => this.update());
  }
}

/** A title and its dates, to try them before a form has them. */
export function DateTrial({ kind, prepare }: Pick<DateTrialInput, 'kind'> & Partial<DateTrialInput>) {
  const { clock } = useService(deviceKey);
  const { section, title } = useViewState(DateTrialState, {
    kind,
    prepare,
    clock,
    settings: useService(appSettingsKey),
    usage: useService(usageEventsKey),
  });
  return (
    <main className={styles.page}>
      <Typography variant="h1">{kind === 'todo' ? '待办' : '日程'}</Typography>
      <SettingsGroup>
        <div className={styles.title}>
          <SmartTitleField title={title} placeholder="明天晚上8点开会 / 每周三早上跑步" />
        </div>
        <DateSection section={section} />
        {!section.hasDate && <Button onClick={() => section.begin()}>添加日期</Button>}
      </SettingsGroup>
      {kind === 'event' && (
        <SettingsGroup>
          <ReminderRow section={section} />
        </SettingsGroup>
      )}
      <Typography variant="caption" component="p">
        {dateSummary(section.dates, clock.today.year)}
        <br />
        保存的标题：{title.titleWithoutDates || '无'}
      </Typography>
    </main>
  );
}
