/*
 * Shows what was filled in during a recent window of days, from a summary that is worked out
 * elsewhere. FeelingsCard gives the dates of the window and then either a hint, when no day has a
 * record, or Feelings. That one shows the counts as chips, a panel each for flow and pain, and the
 * first few symptoms. Nothing here keeps state.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import BoltOutlined from '@mui/icons-material/BoltOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import NotesRounded from '@mui/icons-material/NotesRounded';
import type { DateTime } from '../../base/time/date_time.ts';
import { symptomLabel } from '../rules/cycle_levels.ts';
import type { CycleFeelingsSummary } from '../rules/feelings_summary.ts';
import styles from './feelings_card.module.css';
import { LevelPanel, sumOfDays } from './level_panel.tsx';
import { StatisticsCard } from './statistics_card.tsx';

const mostSymptoms = 3;

/** The card 最近的感受: what was filled in lately. */
export function FeelingsCard({ summary }: { readonly summary: CycleFeelingsSummary }) {
  const { windowStart, windowEnd, daysWithRecords } = summary;
  return (
    <StatisticsCard icon={FavoriteBorderRounded} title="最近的感受">
      <p>
        近 90 天 · {dayLabel(windowStart)} — {dayLabel(windowEnd)}
      </p>
      {daysWithRecords === 0 ? (
        <p className={styles.nothing}>记录经量、疼痛或感受后，这里会显示填写情况。</p>
      ) : (
        <Feelings summary={summary} />
      )}
    </StatisticsCard>
  );
}

function Feelings({ summary }: { readonly summary: CycleFeelingsSummary }) {
  const { daysWithRecords, daysWithNotes, flowLevelDays, painLevelDays, symptomDays } = summary;
  // Level 1 counts as filled in, but not as a day in pain. With 4 days at level 1, 3 at level 2
  // and 1 at level 4, the sum is 8 and the result 4. The fallback to 0 matters, as a missing level
  // 1 would give NaN. Days at level 1 alone show as 0 days of pain, whereas an empty map shows as
  // not filled in.
  const daysInPain = sumOfDays(painLevelDays) - (painLevelDays.get(1) ?? 0);
  // A map is read in the order it was filled, so these are the first three of the summary. Nothing
  // is sorted here.
  const symptoms = [...symptomDays].slice(0, mostSymptoms);
  return (
    <>
      <ul className={styles.chips}>
        <Chip icon={EventNoteOutlined} text={`有记录 ${daysWithRecords} 天`} />
        <Chip
          icon={BoltOutlined}
          text={painLevelDays.size === 0 ? '疼痛未填写' : `有疼痛 ${daysInPain} 天`}
        />
        <Chip icon={NotesRounded} text={`有备注 ${daysWithNotes} 天`} />
      </ul>
      <div className={styles.panels}>
        <LevelPanel kind="flow" days={flowLevelDays} />
        <LevelPanel kind="pain" days={painLevelDays} />
      </div>
      {symptoms.length > 0 && (
        <div>
          <h3 className={styles.subtitle}>常见感受</h3>
          <ul className={styles.chips}>
            {symptoms.map(([key, days]) => (
              <Chip key={key} text={`${symptomLabel(key)} · ${days} 天`} />
            ))}
          </ul>
        </div>
      )}
      <p className={styles.footnote}>仅汇总实际填写的项目，未填写不计入程度分布。</p>
    </>
  );
}

interface ChipProps {
  readonly icon?: SvgIconComponent;
  readonly text: string;
}

/**
 * The icon is renamed with a capital because JSX takes a lower-case name for an HTML tag.
 */
function Chip({ icon: Icon, text }: ChipProps) {
  return (
    <li className={styles.chip}>
      {Icon && <Icon fontSize="inherit" />}
      {text}
    </li>
  );
}

/**
 * Has neither year nor leading zeros: 7 March is 3/7.
 */
function dayLabel({ month, day }: DateTime): string {
  return `${month}/${day}`;
}
