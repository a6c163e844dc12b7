import type { CSSProperties } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ClockCard } from './clock_card.tsx';
import type { CardOptions, ClockKind, ClockSize } from './clock_options.ts';

const noon = DateTime.wall(2027, 7, 4, 10, 10, 36);

const page: CSSProperties = { display: 'flex', flexWrap: 'wrap', gap: 16, padding: 16 };
const places: Readonly<Record<ClockSize, CSSProperties>> = {
  small: { width: 164, height: 164, padding: 12 },
  medium: { width: 344, height: 164, padding: 12 },
  large: { width: 344, height: 344, padding: 12 },
};

type Sample = readonly [kind: ClockKind, size: ClockSize, options?: CardOptions];

const manyCities = ['Asia/Shanghai', 'America/Argentina/Buenos_Aires', 'Europe/Paris'];

const samples: Readonly<Record<string, readonly Sample[]>> = {
  模拟时钟: [
    ...[0, 1, 2, 3].map((style): Sample => ['analogClock', 'small', { dial: style, hands: style }]),
    ...[0, 1, 2, 3].map((dial): Sample => ['analogClock', 'large', { dial, smooth: true }]),
  ],
  翻页时钟: [
    ['flipClock', 'medium'],
    ['flipClock', 'medium', { flip: 1 }],
    ['flipClock', 'medium', { seconds: false }],
  ],
  世界时钟: [
    ['worldClock', 'small', { worldCityIndex: 1 }],
    ['worldClock', 'small', { worldCities: [] }],
    ['worldClock', 'medium'],
    ['worldClock', 'large'],
    ['worldClock', 'medium', { cities: manyCities, seconds: false }],
    ['worldClock', 'large', { cities: manyCities.slice(1) }],
    ['worldClock', 'medium', { worldCities: [] }],
  ],
};

const views = Object.entries(samples).flatMap(([title, cards]) =>
  [true, false].map(isLive => [
    isLive ? title : `${title}，静止`,
    () => (
      <main style={page}>
        {[...cards.entries()].map(([place, [kind, size, options = {}]]) => (
          <CardShell key={place} style={places[size]}>
            <ClockCard {...{ kind, size, options, isLive }} time={noon} />
          </CardShell>
        ))}
      </main>
    ),
  ]),
);

export const screen: RegisteredScreen = { title: '时钟', views: Object.fromEntries(views) };
