import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { cssColor, white } from '../../ui_common/look/color.ts';
import { shadeUntilContrast } from '../../ui_common/look/contrast.ts';
import { specialDayKindIcon } from '../form/special_day_kind_icon.tsx';
import { SpecialDayCover } from './special_day_cover.tsx';
import styles from './special_day_header.module.css';

interface SpecialDayHeaderProps {
  readonly cover: Pick<SpecialDateData, 'type' | 'coverPresetKey'>;
  /** ARGB */
  readonly color: number;
  readonly title: string;
  /** A number of days, or what stands there on the day itself: 🎂. */
  readonly hero: number | string;
  /** Before the number: 还有. */
  readonly badge?: string | undefined;
  readonly subtitle: string;
}

/** The head of the detail page of a special day. */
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
