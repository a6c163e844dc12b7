import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { cssColor, white } from '../../ui_common/look/color.ts';
import { shadeUntilContrast } from '../../ui_common/look/contrast.ts';
import { specialDayKindIcon } from '../form/special_day_kind_icon.tsx';
import { SpecialDayCover } from './special_day_cover.tsx';
import styles from './special_day_header.module.css';

interface SpecialDayHeaderProps {
  readonly cover: Pick<SpecialDateData, 'type' | 'coverPresetKey'>;
  /** The colour of the kind, as ARGB. */
  readonly color: number;
  readonly title: string;
  /** The number of days or, on the day itself, what stands in its place: 🎂. */
  readonly hero: number | string;
  /** The text before the number: 还有. */
  readonly badge?: string | undefined;
  readonly subtitle: string;
}

/** The header of the detail page of a special day. */
export function SpecialDayHeader({ cover, color, title, hero, badge, subtitle }: SpecialDayHeaderProps) {
  const Icon = specialDayKindIcon(cover.type);
  const isText = typeof hero === 'string';
  return (
    <SpecialDayCover cover={cover} color={cssColor(shadeUntilContrast(color, white))}>
      <header className={styles.header}>
        <h2 className={styles.title}>
          {!isText && <Icon />}
          {title}
        </h2>
        {isText ? (
          <p className={styles.text}>{hero}</p>
        ) : (
          <p className={styles.days}>
            {badge && <span className={styles.badge}>{badge}</span>}
            <strong>{hero}</strong> 天
          </p>
        )}
        <p className={styles.subtitle}>{subtitle}</p>
      </header>
    </SpecialDayCover>
  );
}
