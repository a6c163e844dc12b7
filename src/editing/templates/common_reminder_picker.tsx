/*
 * Shows the common reminder templates in sections by category, with a row of chips that narrows
 * them to one category. A click on a template travels up from its button through the section to
 * the picker, which fills in the template and closes the sheet with the draft. The close button
 * ends the sheet with null instead. The only state is the chosen category; counts and sections are
 * worked out from the fixed lists at each render.
 */
import AppsRounded from '@mui/icons-material/AppsRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import TuneRounded from '@mui/icons-material/TuneRounded';
import { useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { type CommonReminderDraft, draftFromTemplate } from './common_reminder_draft.ts';
import { categoryLooks, templateIcons, tintedStyle } from './common_reminder_looks.tsx';
import styles from './common_reminder_picker.module.css';
import {
  type CommonReminderCategory,
  type CommonReminderTemplate,
  commonReminderTemplates,
} from './common_reminder_templates.ts';

/**
 * What the sheet hands to its content: the day to begin with, and the way to end it.
 */
interface CommonReminderPickerProps {
  /** The first day of the chosen chore; without it that is one cycle from today. */
  readonly initialDate: DateTime | undefined;
  /**
   * Ends the sheet with its result: a draft, or null when nothing was chosen.
   */
  readonly close: Close<CommonReminderDraft>;
}

/** All templates by their categories. Shown by `showCommonReminderPicker`. */
export function CommonReminderPicker({ initialDate, close }: CommonReminderPickerProps) {
  const { today } = useService(deviceKey).clock;
  // Null means that no filter is set and all categories are shown.
  const [chosen, setChosen] = useState<CommonReminderCategory | null>(null);
  // Counts all templates whatever the filter is, so the heading and the first chip keep their
  // number when a category is chosen.
  const count = commonReminderTemplates.length;
  // Filters the list of looks, so the sections keep its order. With 'home' chosen one section is
  // left, while the chips below still come from the full list and allow a direct change to another
  // category.
  const shown = categoryLooks.filter(({ category }) => chosen === null || category === chosen);
  return (
    <div className={styles.picker}>
      <header className={styles.header}>
        <h2>
          常用提醒
          <span className={styles.count}>
            <PillBadge text={`${count} 个循环模板`} />
          </span>
        </h2>
        <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={() => close(null)} />
        <p>选择一个循环场景，日期、重复周期和提醒会自动填入。</p>
      </header>
      <ScrollEdgeRow>
        <fieldset aria-label="类别" className={styles.filter}>
          <PillChip
            icon={<AppsRounded />}
            label={`全部 ${count}`}
            selected={chosen === null}
            onClick={() => setChosen(null)}
          />
          {categoryLooks.map(({ category, label, icon: Icon }) => (
            <PillChip
              key={category}
              icon={<Icon />}
              label={`${label} ${templatesOf(category).length}`}
              selected={category === chosen}
              onClick={() => setChosen(category)}
            />
          ))}
        </fieldset>
      </ScrollEdgeRow>
      <div className={styles.list}>
        {shown.map(({ category }) => (
          <Category
            key={category}
            category={category}
            onChoose={template => close(draftFromTemplate(template, today, initialDate))}
          />
        ))}
      </div>
      <p className={styles.note}>
        <TuneRounded />
        {initialDate
          ? '首次日期默认使用当前选中日期或今天；选择后仍可修改日期、重复周期和提醒方式。'
          : '首次日期默认从下一个周期开始；选择后仍可修改首次日期、重复周期和提醒方式。'}
      </p>
    </div>
  );
}

interface CategoryProps {
  readonly category: CommonReminderCategory;
  /**
   * Gets the bare template. The picker makes the draft of it, since only the picker knows today
   * and the first day.
   */
  readonly onChoose: (template: CommonReminderTemplate) => void;
}

/**
 * One section with its heading and templates. The tint is set on the section as custom properties,
 * which everything inside inherits, so the templates need not know their colour.
 */
function Category({ category, onChoose }: CategoryProps) {
  // Has to stay above the early return: React needs the same hooks in the same order at each
  // render.
  const palette = usePalette();
  const look = categoryLooks.find(known => known.category === category);
  // The lookup may find nothing as far as the types know. A category without a look is then left
  // out instead of breaking the picker.
  if (!look) return null;
  const { label, icon: Icon, color } = look;
  const templates = templatesOf(category);
  return (
    <section aria-label={label} style={tintedStyle(palette, color)}>
      <h3 className={styles.category}>
        <span className={styles.icon}>
          <Icon />
        </span>
        {label}
        <small>{templates.length} 个模板</small>
      </h3>
      <ul className={styles.templates}>
        {templates.map(template => (
          <li key={template.id}>
            <Template template={template} onClick={() => onChoose(template)} />
          </li>
        ))}
      </ul>
    </section>
  );
}

interface TemplateProps {
  readonly template: CommonReminderTemplate;
  readonly onClick: () => void;
}

/**
 * One template as a single button, so that its texts and labels are all part of what can be
 * clicked. The cycle and reminder labels are texts of the template itself and are not worked out
 * from its rule.
 */
function Template({ template, onClick }: TemplateProps) {
  // An id without an icon of its own gets the bell, so a new template can be shown before it has
  // an entry in templateIcons.
  const Icon = templateIcons[template.id] ?? NotificationsNoneRounded;
  return (
    <button type="button" className={styles.template} onClick={onClick}>
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.texts}>
        <span className={styles.name}>{template.name}</span>
        <span className={styles.description}>{template.description}</span>
        <span className={styles.info}>
          <span>
            <RepeatRounded />
            {template.cycleLabel}
          </span>
          <span>
            <NotificationsNoneRounded />
            {template.reminderLabel}
          </span>
        </span>
      </span>
    </button>
  );
}

/**
 * Keeps the order of the template list. It is used for the number on a chip as well as for the
 * section, so the two agree.
 */
function templatesOf(category: CommonReminderCategory): readonly CommonReminderTemplate[] {
  return commonReminderTemplates.filter(template => template.category === category);
}
