import RadioGroup from '@mui/material/RadioGroup';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { type ClockStyleKey, readBoolOption } from '../../tools/clocks/clock_options.ts';
import { ClockStylePicker } from '../../tools/clocks/settings/clock_style_picker.tsx';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { resolveCardPlan } from '../cards/days/card_plan.ts';
import { useCardPlanKey } from '../cards/days/use_card_plan_key.tsx';
import type { WidgetBoardItem } from './board_item.ts';
import type { CardBoard } from './card_board.ts';
import styles from './card_settings.module.css';
import type { CardSize } from './card_size.ts';
import type { ConfigurableCardKind } from './overview_card_kinds.ts';

interface CardSettingsProps {
  readonly board: CardBoard<string>;
  readonly item: WidgetBoardItem;
}

interface SwitchOption {
  readonly key: string;
  readonly title: string;
  /** The sizes that have this setting. If missing, all. */
  readonly sizes?: readonly CardSize[];
  /** The sizes in which it is off until the user switches it on. */
  readonly offAtFirst?: readonly CardSize[];
}

const seconds: SwitchOption = { key: 'seconds', title: '显示秒' };

interface KindSettings {
  readonly switches: readonly SwitchOption[];
  readonly styles?: readonly (readonly [key: ClockStyleKey, title: string])[];
  readonly hasPlan?: true;
}

/** The kinds whose settings are here. World clocks have a dialog of their own. */
type KindWithSettings = Exclude<ConfigurableCardKind, 'worldClock'>;

const settings: Readonly<Record<string, KindSettings>> = {
  almanac: {
    switches: [
      { key: 'activities', title: '宜忌摘要', sizes: ['small', 'medium'] },
      {
        key: 'metadata',
        title: '干支、纳音与物候',
        sizes: ['medium', 'large', 'extraLarge'],
        offAtFirst: ['medium'],
      },
      { key: 'hours', title: '时辰吉凶', sizes: ['large', 'extraLarge'] },
      { key: 'gods', title: '吉神凶煞', sizes: ['extraLarge'] },
      { key: 'directions', title: '神位方位', sizes: ['extraLarge'] },
    ],
  },
  arrange: { switches: [{ key: 'lunar', title: '显示农历', sizes: ['medium', 'large'] }], hasPlan: true },
  festivals: {
    switches: [
      { key: 'festivals', title: '节日' },
      { key: 'terms', title: '二十四节气' },
    ],
  },
  flipClock: { switches: [seconds], styles: [['flip', '翻页方式']] },
  analogClock: {
    switches: [seconds, { key: 'smooth', title: '平滑秒针', offAtFirst: ['small', 'large'] }],
    styles: [
      ['dial', '表盘'],
      ['hands', '指针颜色'],
    ],
  },
} satisfies Record<KindWithSettings, KindSettings>;

export function CardSettings({ board, item }: CardSettingsProps) {
  const { kind, size } = item;
  const own = settings[kind];
  const options = useNotifier(board, () => board.optionsOf(item));
  const set = (key: string, value: unknown) => board.setOptions(item, { ...options, [key]: value });
  const hasSeconds = readBoolOption(options, 'seconds', true);
  return (
    <div className={styles.settings}>
      <p className={styles.note}>仅应用于当前尺寸，选择后立即生效</p>
      {own?.switches.map(
        ({ key, title, sizes, offAtFirst = [] }) =>
          (sizes?.includes(size) ?? true) &&
          (key !== 'smooth' || hasSeconds) && (
            <SettingsSwitchRow
              key={key}
              title={title}
              value={readBoolOption(options, key, !offAtFirst.includes(size))}
              onChange={value => set(key, value)}
            />
          ),
      )}
      {own?.styles?.map(([key, title]) => (
        <section key={key} aria-label={title}>
          <h3>{title}</h3>
          <ClockStylePicker optionKey={key} options={options} onChange={index => set(key, index)} />
        </section>
      ))}
      {own?.hasPlan && <PlanChoice options={options} onChange={set} />}
    </div>
  );
}

interface PlanChoiceProps {
  readonly options: Readonly<Record<string, unknown>>;
  readonly onChange: (key: string, id: number) => void;
}

function PlanChoice({ options, onChange }: PlanChoiceProps) {
  const manager = useService(arrangeManagerKey);
  const plans = useNotifier(manager.revision, () => manager.plans);
  const key = useCardPlanKey();
  const chosen = resolveCardPlan(plans, options, key);
  const title = '排班方案（不会切换日历中启用的方案）';
  return (
    <section>
      <h3>{title}</h3>
      {plans.length === 0 ? (
        <p className={styles.note}>还没有排班方案，请先在排班中创建</p>
      ) : (
        <RadioGroup aria-label={title}>
          {plans.map(({ id, name }) => (
            <RadioRow
              key={id}
              title={name}
              selected={id === chosen?.id}
              markPosition="trailing"
              onChange={() => onChange(key, id)}
            />
          ))}
        </RadioGroup>
      )}
    </section>
  );
}
