/*
 * Draws the settings for an anniversary's yearly return and for the day counts on which it is
 * celebrated. Values are read from form.fields.milestones, and edits go through the form's
 * milestone section, except the yearly reminders, which belong to the form itself. The list at the
 * end shows the date of each milestone and opens the node form for adding or changing one.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import Button from '@mui/material/Button';
import Collapse from '@mui/material/Collapse';
import type { ComponentProps } from 'react';
import { anniversaryOccurrenceDate } from '../../calendar_core/lunar/anniversary_occurrence_date.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { MilestoneDays, MilestoneReminder } from '../../events/special_days/anniversary_milestones.ts';
import { customTemplateName, milestoneTemplates } from '../../events/special_days/milestone_templates.ts';
import { ChoiceField } from '../../form_parts/choice_field.tsx';
import { RemindersRow } from '../../form_parts/date_section/reminder_row.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { MilestoneNodeForm } from './milestone_node_form.tsx';
import styles from './milestone_section.module.css';
import { pickedDateLabel } from './special_date_captions.ts';
import type { SpecialDayFormState } from './special_day_form.ts';

interface PartProps {
  readonly form: SpecialDayFormState;
}

/**
 * The custom entry is put in front because it is not one of the templates. For a name without a
 * template, applyTemplate notes the choice and leaves the milestones alone.
 */
const templates = [
  { value: customTemplateName, label: '自定义' },
  ...milestoneTemplates.map(({ name }) => ({ value: name, label: name })),
];
/**
 * Takes its type from the props of ChoiceField for MilestoneReminder, so the numbers are checked
 * against that type instead of widening to number.
 */
const reminders: ComponentProps<typeof ChoiceField<MilestoneReminder>>['options'] = [
  { value: 0, label: '不提醒' },
  { value: 1, label: '当天 09:00' },
  { value: 2, label: '提前1天及当天 09:00', shortLabel: '提前1天及当天' },
];

/**
 * The part of the form that says whether an anniversary returns every year, and after how many days it is celebrated.
 */
export function MilestoneSection({ form }: PartProps) {
  // The rows call different methods for a reason. A template consists of includeStart and nodes,
  // so setIncludeStart also marks the template as custom. The annual, enabled and reminder values
  // are not part of a template and go through change, which leaves the template name as it is.
  const { milestoneSection: section, fields } = form;
  const { annual, enabled, includeStart, reminder } = fields.milestones;
  return (
    <>
      <SettingsGroup>
        <SettingsSwitchRow
          title="周年纪念"
          value={annual}
          onChange={isOn => section.change({ annual: isOn })}
        />
        {annual && (
          <RemindersRow
            label="周年提醒"
            allDay
            reminders={fields.reminders}
            onChange={chosen => form.change({ reminders: chosen })}
          />
        )}
      </SettingsGroup>
      <SettingsGroup>
        <SettingsSwitchRow
          title="天数纪念"
          value={enabled}
          onChange={isOn => section.change({ enabled: isOn })}
        />
        <Collapse in={enabled} unmountOnExit>
          <SettingsRow
            title="纪念模板"
            trailing={
              <ChoiceField
                label="纪念模板"
                value={section.currentTemplateName}
                options={templates}
                onChange={name => section.applyTemplate(name)}
              />
            }
          />
          <SettingsSwitchRow
            title="起始日计为第 1 天"
            value={includeStart}
            onChange={isOn => section.setIncludeStart(isOn)}
          />
          <SettingsRow
            title="天数提醒"
            trailing={
              <ChoiceField
                label="天数提醒"
                value={reminder}
                options={reminders}
                onChange={number => section.change({ reminder: number })}
              />
            }
          />
          <Nodes form={form} />
        </Collapse>
      </SettingsGroup>
    </>
  );
}

/**
 * Lists the milestones with the node form above them. Adding is disabled while a form is open,
 * since openNodeForm would replace what is typed there. The form's key is the days being edited,
 * so opening another milestone mounts a fresh form and its autofocus runs again.
 */
function Nodes({ form }: PartProps) {
  const { milestoneSection: section, fields } = form;
  // The days identify a milestone: they are the key of its row, and removeNode and mergeMilestones
  // go by them too. Two nodes with the same days would therefore clash.
  const { nodes } = fields.milestones;
  return (
    <section className={styles.nodes}>
      <header>
        <h3>纪念日期</h3>
        <Button
          size="small"
          startIcon={<AddRounded />}
          disabled={section.form !== null}
          onClick={() => section.openNodeForm(null)}
        >
          添加
        </Button>
      </header>
      {section.form && <MilestoneNodeForm key={section.form.editedDays} section={section} />}
      {nodes.length === 0 && !section.form && <p>暂无纪念日期</p>}
      {nodes.length > 0 && (
        <ul>
          {nodes.map(node => (
            <NodeRow key={node.days} form={form} node={node} />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * One milestone with its date. Clicking the row opens it for editing, and the button beside it
 * removes it, which also closes the node form if that was editing the same days.
 */
function NodeRow({ form, node }: PartProps & { readonly node: MilestoneDays }) {
  const { milestoneSection: section, fields } = form;
  const { date, milestones } = fields;
  // Has three outcomes, which the row tells apart. Without a start date it asks for one; with a
  // start date but no resulting day it says in the error style that the date is out of range;
  // otherwise it shows the day. includeStart is passed along because counting the start as day 1
  // shifts the result by a day: day 100 is then 99 days after the start, not 100.
  const day = date && anniversaryOccurrenceDate(date, node.days, milestones.includeStart);
  return (
    <li>
      <RowButton onClick={() => section.openNodeForm(node)}>
        <span className={styles.label}>{node.label}</span>
        <span className={date && !day ? styles.error : styles.date}>
          {!date ? '待选择起始日期' : day ? pickedDateLabel(toPickedDate(day)) : '日期超出支持范围'}
        </span>
      </RowButton>
      <span className={styles.days}>{node.days} 天</span>
      <CvAppBarActionButton
        icon={<CloseRounded />}
        tooltip={`移除${node.label}`}
        density="compact"
        onClick={() => section.removeNode(node)}
      />
    </li>
  );
}
