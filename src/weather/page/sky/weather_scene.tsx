import { memo, type ReactNode, type SVGProps } from 'react';
import type { WeatherSceneKind } from './weather_backdrop.ts';
import styles from './weather_scene.module.css';

interface WeatherScenePainterProps {
  readonly kind: WeatherSceneKind;
  readonly isNight: boolean;
}

/** The painting on the sky, over the upper part of a page. */
export const WeatherScenePainter = memo(function WeatherScenePainter(props: WeatherScenePainterProps) {
  return <div className={styles.scene}>{scenes[props.kind](props)}</div>;
});

const scenes: Readonly<Record<WeatherSceneKind, (props: WeatherScenePainterProps) => ReactNode>> = {
  clear: ({ isNight }) => <div className={isNight ? styles.moon : styles.sun} />,
  hot: ({ isNight }) => <div className={isNight ? styles.moon : styles.sun} />,
  cloudy: () => <Clouds count={3} />,
  defaultType: () => <Clouds count={3} />,
  overcast: () => <Clouds count={6} />,
  rain: () => (
    <>
      <Clouds count={6} />
      <Falling className={styles.rain} count={70} draw={() => <path d="M0 0l-3 10" />} />
    </>
  ),
  snow: () => (
    <>
      <Clouds count={6} />
      <Falling className={styles.snow} count={60} draw={random => <circle r={1 + 2 * random()} />} />
    </>
  ),
  hail: () => (
    <>
      <Clouds count={6} />
      <Falling className={styles.hail} count={60} draw={() => <circle r={3} />} />
    </>
  ),
  storm: () => (
    <>
      <Clouds count={6} isDark />
      <Painting className={styles.lightning} viewBox="0 0 80 200">
        <path d="M0 0L30 90L10 90L60 180L20 140L40 140Z" />
      </Painting>
    </>
  ),
  fog: () => <Fog />,
  dusty: () => (
    <Falling className={styles.dust} count={80} draw={random => <circle r={0.5 + 2 * random()} />} />
  ),
};

function Fog() {
  return [-2, 20, 42, 66].map(top => <div key={top} className={styles.fog} style={{ top: `${top}%` }} />);
}

/** Random numbers that are always the same ones, so that the sky stays as it is when it is drawn again. */
function randomNumbers(): () => number {
  let seed = 42;
  return () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed / 2_147_483_647;
  };
}

const percent = (fraction: number) => `${(100 * fraction).toFixed(2)}%`;

/** A picture that screen readers leave out: the texts tell all. */
function Painting(props: SVGProps<SVGSVGElement>) {
  return <svg aria-hidden="true" overflow="visible" {...props} />;
}

interface CloudsProps {
  readonly count: number;
  readonly isDark?: boolean;
}

/** Clouds in two layers that pass one another. */
function Clouds({ count, isDark = false }: CloudsProps) {
  const random = randomNumbers();
  const clouds = Array.from({ length: count }, (_, place) => {
    const width = 0.5 * random() + 0.75;
    const x = percent((place + random()) / count);
    return { place, x, y: percent(0.7 * random()), width };
  });
  return [0, 1].map(layer => (
    <Painting key={layer} className={isDark ? `${styles.clouds} ${styles.dark}` : styles.clouds}>
      <linearGradient id="weather-cloud" x2="0" y2="1">
        <stop stopColor="currentColor" />
        <stop offset="1" stopColor="currentColor" stopOpacity="0.08" />
      </linearGradient>
      <filter id="weather-mist">
        <feGaussianBlur stdDeviation="1.5" />
      </filter>
      {clouds
        .filter(({ place }) => place % 2 === layer)
        .map(({ place, x, y, width }) => (
          <Painting key={place} x={x} y={y}>
            <path
              fill="url(#weather-cloud)"
              filter="url(#weather-mist)"
              transform={`scale(${2 * width}) translate(-50 0)`}
              d="M8 34C-2 34-2 22 9 21C10 12 22 9 28 14C33 3 51 1 57 12C64 6 76 9 77 18C88 15 100 20 97 28C96 34 90 35 86 35C60 37 30 36 8 34Z"
            />
          </Painting>
        ))}
    </Painting>
  ));
}

interface FallingProps {
  readonly className: string | undefined;
  readonly count: number;
  readonly draw: (random: () => number) => ReactNode;
}

/** Rain or snow, drawn twice, one above the other: where the upper one has come down, it begins anew. */
function Falling({ className, count, draw }: FallingProps) {
  const random = randomNumbers();
  const drops = Array.from({ length: count }, (_, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they never change.
    <Painting key={place} x={percent(random())} y={percent(random())}>
      {draw(random)}
    </Painting>
  ));
  return (
    <div className={`${styles.falling} ${className}`}>
      <Painting>{drops}</Painting>
      <Painting>{drops}</Painting>
    </div>
  );
}
