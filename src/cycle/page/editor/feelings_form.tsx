/*
 * Draws the questions about one day inside the shared frame: two rows of levels and a set of
 * symptom chips. A click goes to the form state, whose revision then redraws the chips with the
 * new fields. Nothing is stored until the frame's save runs.
 */
import BoltRounded from '@mui/icons-material/BoltRounded';
import HealingRounded from '@mui/icons-material/HealingRounded';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import { FieldPart } from '../../../form_parts/fields/field_part.tsx';
import { ChoiceChipGroup } from '../../../ui_common/rows/choice_chip_group.tsx';
import { PillChip } from '../../../ui_common/rows/pill_chip.tsx';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { type CycleLevel, type CycleLevelKind, cycleSymptoms } from '../../rules/cycle_levels.ts';
import { CycleLevelGlyph } from '../look/cycle_level_glyph.tsx';
import styles from './cycle_editor.module.css';
import { CycleFormFrame, type CycleFormProps } from './cycle_form_frame.tsx';
import type { FeelingsFormState } from './feelings_form.ts';

/**
 * The symptom chips come from `cycleSymptoms`. A stored key that is not in there has no chip, but
 * it stays in the fields, because toggling touches only its own key.
 */
export function FeelingsForm({ form, close }: CycleFormProps<FeelingsFormState>) {
  // The form object stays the same when its fields change, so this subscription is what makes the
  // chips follow.
  useNotifier(form.revision);
  const { fields, isSaving } = form;
  // While a save runs, `inert` takes clicks and focus from all chips at once. The notes lie
  // outside this block, in the frame, which makes them read-only itself.
  return (
    <CycleFormFrame form={form} close={close}>
      <div inert={isSaving}>
        <SettingsGroup>
          <FieldPart icon={<WaterDropOutlined />} label="经量">
            <LevelChips
              label="经量"
              kind="flow"
              levels={form.levels.flow}
              value={fields.flowLevel}
              onChange={flowLevel => form.change({ flowLevel })}
            />
          </FieldPart>
          <FieldPart icon={<BoltRounded />} label="疼痛">
            <LevelChips
              label="疼痛"
              kind="pain"
              levels={form.levels.pain}
              value={fields.painLevel}
              onChange={painLevel => form.change({ painLevel })}
            />
          </FieldPart>
          <FieldPart icon={<HealingRounded />} label="症状与感受">
            <div className={styles.symptoms}>
              {Object.entries(cycleSymptoms).map(([key, label]) => (
                <PillChip
                  key={key}
                  label={label}
                  selected={fields.symptoms.includes(key)}
                  onClick={() => form.toggleSymptom(key)}
                />
              ))}
            </div>
          </FieldPart>
        </SettingsGroup>
      </div>
    </CycleFormFrame>
  );
}

interface LevelChipsProps {
  readonly label: string;
  readonly kind: CycleLevelKind;
  /**
   * The position in this list is the level itself, so the list has to begin with level 0 and have
   * no gaps.
   */
  readonly levels: readonly CycleLevel[];
  /**
   * The chosen level, which is also the id of its chip.
   */
  readonly value: number;
  readonly onChange: (level: number) => void;
}

/**
 * `group` hands label, value and `onChange` on to the chip group as they are.
 */
function LevelChips({ kind, levels, ...group }: LevelChipsProps) {
  // Level 0 gets no glyph, as `leading` is `false` there.
  const items = levels.map(({ label }, level) => ({
    id: level,
    label,
    leading: level > 0 && <CycleLevelGlyph kind={kind} level={level} size={16} />,
  }));
  return (
    <div className={styles.levels}>
      <ChoiceChipGroup {...group} items={items} />
    </div>
  );
}
