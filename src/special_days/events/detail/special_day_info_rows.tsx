/*
 * Turns a list of facts into a description list, with an icon before each label. The rows name
 * their icons by key, and the table here maps each key to a component, so the code that writes the
 * texts needs no React components.
 */
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DarkModeOutlined from '@mui/icons-material/DarkModeOutlined';
import EventOutlined from '@mui/icons-material/EventOutlined';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import LightModeOutlined from '@mui/icons-material/LightModeOutlined';
import MilitaryTechOutlined from '@mui/icons-material/MilitaryTechOutlined';
import PersonOutlineRounded from '@mui/icons-material/PersonOutlineRounded';
import PetsOutlined from '@mui/icons-material/PetsOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import StarOutlineRounded from '@mui/icons-material/StarOutlineRounded';
import TimelineRounded from '@mui/icons-material/TimelineRounded';
import TodayOutlined from '@mui/icons-material/TodayOutlined';
import type { ComponentType } from 'react';
import { type Color, cssColor } from '../../../ui_common/look/color.ts';
import type { InfoIcon, InfoRow } from '../texts/special_day_texts.ts';
import styles from './special_day_info_rows.module.css';

/**
 * The Record type demands an entry for each InfoIcon, so a name added there without a picture here
 * does not compile.
 */
const icons: Readonly<Record<InfoIcon, ComponentType>> = {
  birth: CakeOutlined,
  date: EventOutlined,
  weekday: TodayOutlined,
  solar: LightModeOutlined,
  lunar: DarkModeOutlined,
  age: PersonOutlineRounded,
  elapsed: TimelineRounded,
  animal: PetsOutlined,
  sign: StarOutlineRounded,
  start: FlagOutlined,
  years: MilitaryTechOutlined,
  reached: CheckCircleOutlineRounded,
  repeat: RepeatRounded,
};

interface SpecialDayInfoRowsProps {
  /**
   * Reaches the stylesheet as the custom property --icon on each label. The cast below is needed
   * because React's style type does not list custom properties.
   */
  readonly accentColor: Color;
  readonly rows: readonly InfoRow[];
}

/** What is known of a special day, row by row. A value that does not fit beside its label stands below it. */
export function SpecialDayInfoRows({ accentColor, rows }: SpecialDayInfoRowsProps) {
  return (
    <dl className={styles.rows}>
      {rows.map(({ icon, label, value }) => {
        // The capital letter matters: JSX would take a lowercase name for an HTML tag.
        const Icon = icons[icon];
        // Label and value together form the key, so a label may repeat with different values, but
        // two rows equal in both would clash.
        return (
          <div key={label + value} className={styles.row}>
            <dt style={{ '--icon': cssColor(accentColor) } as React.CSSProperties}>
              <Icon />
              {label}
            </dt>
            <dd>{value}</dd>
          </div>
        );
      })}
    </dl>
  );
}
