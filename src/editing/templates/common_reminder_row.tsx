/*
 * Offers common reminders inside a form as a row of buttons. A chip fills in its template at once,
 * while the first and the last button open the picker with all of them. Both ways end in onChoose
 * with a finished draft, and both begin on the day of the form, or on today when it has none.
 */
import BookmarkBorderRounded from '@mui/icons-material/BookmarkBorderRounded';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import type { Color } from '../../ui_common/look/color.ts';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { type CommonReminderDraft, draftFromTemplate } from './common_reminder_draft.ts';
import { tintedStyle } from './common_reminder_looks.tsx';
import styles from './common_reminder_row.module.css';
import { quickCommonReminderTemplates } from './common_reminder_templates.ts';
import { showCommonReminderPicker } from './show_common_reminder_picker.tsx';

interface CommonReminderRowProps {
  /** Gives the day that the form has. */
  readonly date: () => DateTime | null;
  /**
   * Called with a draft only, and not when the picker was left without a choice.
   */
  readonly onChoose: (draft: CommonReminderDraft) => void;
}

/**
 * Chips have colours of their own, apart from those of the categories. An id that is missing here
 * gets null, which tintedStyle turns into the accent colour.
 */
const chipColors: Readonly<Record<string, Color>> = {
  rent_payment: 0xff673ab7,
  property_fee_payment: 0xff3f51b5,
  replace_toothbrush: 0xff009688,
  weekly_review: 0xff673ab7,
};

/** Chores that many people have, ready to be filled in. For the keyboard they are one stop: the first button has them all. */
export function CommonReminderRow({ date, onChoose }: CommonReminderRowProps) {
  const presenter = useService(presenterKey);
  const { clock } = useService(deviceKey);
  const palette = usePalette();
  // A function, so that the day is read at the click and not at the render; the form may have
  // changed in between. It always gives a day, so drafts from this row do not start one cycle
  // later.
  const chosenDate = () => date() ?? clock.today;

  async function pick() {
    const draft = await showCommonReminderPicker(presenter, chosenDate());
    // Null means that the picker was closed without a choice, and the form stays as it is.
    if (draft) onChoose(draft);
  }

  return (
    <div className={styles.row}>
      <ScrollEdgeRow>
        <button type="button" className={styles.all} onClick={pick}>
          <BookmarkBorderRounded />
          常用提醒
        </button>
        {quickCommonReminderTemplates.map(template => (
          <button
            key={template.id}
            type="button"
            tabIndex={-1}
            className={styles.chip}
            style={tintedStyle(palette, chipColors[template.id] ?? null)}
            onClick={() => onChoose(draftFromTemplate(template, clock.today, chosenDate()))}
          >
            {template.name}
          </button>
        ))}
        <button type="button" tabIndex={-1} className={styles.more} onClick={pick}>
          <MoreHorizRounded />
          更多
        </button>
      </ScrollEdgeRow>
    </div>
  );
}
