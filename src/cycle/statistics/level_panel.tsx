/*
 * Shows how the days are spread over the levels of flow or pain, as a ring with a legend beside
 * it. Both are drawn from the same map with the same shade for a level, so they agree in order and
 * colour. The ring is hidden from screen readers, and the legend speaks each level with its days.
 * An empty map gives a sentence in place of both.
 */
import { PieChart } from '@mui/x-charts/PieChart';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import { hasReducedMotion } from '../../ui_common/charts/reduced_motion.tsx';
import { CycleLevelGlyph } from '../page/look/cycle_level_glyph.tsx';
import { type CycleLevelKind, cycleLevels } from '../rules/cycle_levels.ts';
import styles from './level_panel.module.css';

interface LevelPanelProps {
  /**
   * Picks the name, the CSS class of the panel and the labels of the levels.
   */
  readonly kind: CycleLevelKind;
  /** How many days had each level, the lowest first. */
  readonly days: ReadonlyMap<number, number>;
}

const names: Readonly<Record<CycleLevelKind, string>> = { flow: '经量', pain: '疼痛' };
/**
 * Width and height of the ring in pixels. The outer radius of 54 makes it 108 across, which leaves
 * 6 on each side.
 */
const size = 120;

/** A ring that shows on how many days flow or pain was how strong. */
export function LevelPanel({ kind, days }: LevelPanelProps) {
  const name = names[kind];
  // Counts only days on which this kind was filled in, so flow and pain may have different totals.
  const total = sumOfDays(days);
  return (
    <section className={`${styles.panel} ${styles[kind]}`} aria-label={name}>
      <h3>
        {name} · {total} 天有填写
      </h3>
      {days.size === 0 ? (
        <p>尚未填写{name}。</p>
      ) : (
        <div className={styles.levels}>
          <div className={styles.ring} style={{ width: size, height: size }} aria-hidden>
            <PieChart
              width={size}
              height={size}
              margin={0}
              hideLegend
              disableKeyboardNavigation
              skipAnimation={hasReducedMotion()}
              series={[
                {
                  data: [...days].map(([level, value]) => ({ id: level, value, color: shadeOf(level) })),
                  innerRadius: 38,
                  outerRadius: 54,
                  paddingAngle: 4,
                },
              ]}
              slotProps={{ tooltip: { trigger: 'none' }, pieArc: { strokeWidth: 0 } }}
            />
            <span>
              <strong>{total}</strong>
              天有填写
            </span>
          </div>
          <ul className={styles.legend}>
            {[...days].map(([level, count]) => (
              <li key={level}>
                <Spoken as={`${cycleLevels[kind][level]?.label}，${count} 天`}>
                  <span className={styles.dot} style={{ background: shadeOf(level) }} />
                  <CycleLevelGlyph kind={kind} level={level} size={16} color="var(--base)" />
                  <span className={styles.name}>{cycleLevels[kind][level]?.label}</span>
                  {count} 天
                </Spoken>
              </li>
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}

/**
 * Starts from 0, so an empty map gives 0; without a start value, reduce would throw. The feelings
 * card uses it too, for the days in pain.
 */
export function sumOfDays(days: ReadonlyMap<number, number>): number {
  return [...days.values()].reduce((sum, count) => sum + count, 0);
}

/** The colour of a level: the stronger it was, the fuller. */
function shadeOf(level: number): string {
  // Level 0 has 25 percent of the base colour, level 3 has 70 and level 5 has 100. A level above 5
  // would go past 100, which color-mix does not accept.
  return `color-mix(in srgb, var(--base) ${25 + 15 * level}%, var(--cv-surface))`;
}
