/*
 * Draws a ring, a label and a note for each kind of progress on the card. The settings come from
 * the services, and the card listens for changes to them; the moment comes from the caller, who
 * has to pass a new one for the shares to advance. The shares are computed together on each render
 * and handed to one item each, and the life item doubles as the way to the settings.
 */
import ButtonBase from '@mui/material/ButtonBase';
import { useContext } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { TitledTooltip } from '../../ui_common/rows/titled_tooltip.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { lifeSettingsKey } from './life_settings.ts';
import {
  featuredKindOf,
  type ProgressKind,
  percentText,
  progressKinds,
  progressLabels,
} from './progress_kinds.ts';
import { type TimeProgress, timeProgressAt } from './time_progress.ts';
import styles from './time_progress_card.module.css';
import { TimeProgressRing } from './time_progress_ring.tsx';

type TimeProgressCardSize = 'small' | 'medium' | 'large' | 'extraLarge';

interface TimeProgressCardProps {
  readonly size: TimeProgressCardSize;
  readonly now: DateTime;
  /** Opens the settings for birthday and target age. */
  readonly onOpenLifeSettings?: (() => void) | undefined;
}

const ringSizes: Readonly<Record<TimeProgressCardSize, number>> = {
  small: 72,
  medium: 52,
  large: 78,
  extraLarge: 52,
};

/** 时间进度 as a card of an overview: how much of the day, the week, the month, the year and the life is over. */
export function TimeProgressCard({ size, now, onOpenLifeSettings }: TimeProgressCardProps) {
  const services = useContext(ServicesContext);
  const settings = services.get(appSettingsKey);
  const life = services.get(lifeSettingsKey);
  // A name in the setting that matches no kind falls back to 'year'.
  const featured = featuredKindOf(
    useNotifier(settings.settingsChanges, () => settings.dateCardPriorityProgress),
  );
  const weekStart = useNotifier(settings.settingsChanges, () => settings.weekStart);
  // Called for the subscription alone: the life settings are read below on each render, so without
  // this line an old birthday could stay on screen after a save.
  useNotifier(life.lifeSettingsChanged);

  const progress = timeProgressAt(now, weekStart, life.loadLifeSettings());
  // The small card shows the featured kind alone; the other sizes show them all and set it apart
  // by its colour.
  const kinds = size === 'small' ? [featured] : progressKinds;
  return (
    <div className={`${styles.card} ${styles[size]}`}>
      {kinds.map(kind => (
        <ProgressItem
          key={kind}
          kind={kind}
          progress={progress[kind]}
          ringSize={ringSizes[size]}
          isFeatured={kind === featured}
          onOpenLifeSettings={onOpenLifeSettings}
        />
      ))}
    </div>
  );
}

interface ProgressItemProps {
  readonly kind: ProgressKind;
  readonly progress: TimeProgress;
  readonly ringSize: number;
  readonly isFeatured: boolean;
  readonly onOpenLifeSettings: (() => void) | undefined;
}

function ProgressItem({ kind, progress, ringSize, isFeatured, onOpenLifeSettings }: ProgressItemProps) {
  const { value, note } = progress;
  // A null share, which occurs for a life without a birthday, reads 设置 in place of a percentage,
  // while 0 reads 0%.
  const content = (
    <>
      <TimeProgressRing
        progress={value}
        size={ringSize}
        thickness={4}
        color={isFeatured ? undefined : 'color-mix(in srgb, var(--cv-accent) 60%, var(--cv-surface))'}
      >
        {value === null ? '设置' : percentText(value)}
      </TimeProgressRing>
      <span className={styles.label}>{progressLabels[kind]}</span>
      <span className={styles.note}>{note}</span>
    </>
  );
  if (kind !== 'life') return <div className={styles.item}>{content}</div>;
  // Life alone reaches this point; without a handler it keeps the tooltip but is no button.
  return (
    <TitledTooltip message="设置生日与目标年龄">
      {onOpenLifeSettings ? (
        <ButtonBase className={styles.item} onClick={onOpenLifeSettings}>
          {content}
        </ButtonBase>
      ) : (
        <div className={styles.item}>{content}</div>
      )}
    </TitledTooltip>
  );
}
