/*
 * Offers the usual subjects of a school stage as chips and closes with the one clicked, or with
 * null when the user would rather type a name. The stage shown first follows from the name in the
 * form and the stage kept in the settings. Switching the stage writes it back there, so that a
 * later opening can start from it.
 */
import AccountBalanceOutlined from '@mui/icons-material/AccountBalanceOutlined';
import AutoStoriesOutlined from '@mui/icons-material/AutoStoriesOutlined';
import BookOutlined from '@mui/icons-material/BookOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import Button from '@mui/material/Button';
import { useState } from 'react';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { Close } from '../../../ui_common/dialogs/presenter.ts';
import { PillChip } from '../../../ui_common/rows/pill_chip.tsx';
import { SegmentedButtonGroup } from '../../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import styles from './subject_template_picker.module.css';
import { type CourseEducationStage, stageOfSubject, subjectsOfStage } from './subjects.ts';

/**
 * The const assertion keeps each value a literal type, so that it fits CourseEducationStage and
 * not just string.
 */
const stages = [
  { value: 'primary', label: '小学', icon: AutoStoriesOutlined },
  { value: 'middle', label: '初中', icon: BookOutlined },
  { value: 'high', label: '高中', icon: SchoolOutlined },
  { value: 'university', label: '大学', icon: AccountBalanceOutlined },
] as const;

interface SubjectTemplatePickerProps {
  /** The name that stands in the form. */
  readonly name: string;
  readonly close: Close<string>;
}

/** The usual subjects of each kind of school. */
export function SubjectTemplatePicker({ name, close }: SubjectTemplatePickerProps) {
  const settings = useService(appSettingsKey);
  // The function runs only on the first drawing, so a later change of the setting does not move
  // the stage in view. With 物理 in the form and university in the settings, the picker starts on
  // middle, the first stage in order that teaches it.
  const [stage, setStage] = useState(() => stageOfSubject(name, settings.courseEducationStage));

  function show(shown: CourseEducationStage): void {
    setStage(shown);
    settings.change({ courseEducationStage: shown });
  }

  return (
    <div className={styles.picker}>
      <p className={styles.intro}>按学段快速填写课程名称，选择后仍可继续修改</p>
      <SegmentedButtonGroup
        label="学段"
        value={stage}
        options={stages}
        onChange={show}
        height={44}
        expand
        equalWidths
      />
      <h3 className={styles.title}>
        {stages.find(({ value }) => value === stage)?.label}常用课程
        <span>点击即可填入</span>
      </h3>
      <div className={styles.subjects}>
        {subjectsOfStage(stage).map(subject => (
          <PillChip
            key={subject}
            label={subject}
            selected={subject === name.trim()}
            onClick={() => {
              // The stage may have come from the name without the user ever switching to it, so it
              // is stored here too, before the sheet closes.
              show(stage);
              close(subject);
            }}
          />
        ))}
      </div>
      <Button startIcon={<EditOutlined />} variant="outlined" onClick={() => close(null)}>
        直接输入自定义课程名
      </Button>
    </div>
  );
}
