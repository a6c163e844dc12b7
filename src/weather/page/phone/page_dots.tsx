import NearMeRounded from '@mui/icons-material/NearMeRounded';
import type { WeatherSource } from '../../service/weather_service.ts';
import styles from './page_dots.module.css';

interface PageDotsProps {
  readonly sources: readonly WeatherSource[];
  readonly shown: WeatherSource;
}

/** Dots that tell how many places there are, and which is shown. */
export function PageDots({ sources, shown }: PageDotsProps) {
  if (sources.length < 2) return null;
  return (
    <div className={styles.dots} aria-hidden="true">
      {sources.map(({ id, isCurrent }) => (
        <span
          key={id}
          data-shown={id === shown.id || undefined}
          className={isCurrent ? styles.arrow : styles.dot}
        >
          {isCurrent && <NearMeRounded fontSize="inherit" />}
        </span>
      ))}
    </div>
  );
}
