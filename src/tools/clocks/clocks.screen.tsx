/*
 * Registers gallery views that show the clocks in many settings. Most views come from a table of
 * samples, each drawn as a live card in a box of fixed size. The others are interactive: they hold
 * card options in React state and pass them to both the clocks or previews and the controls that
 * change them, so a choice shows at once. Nothing is stored, and leaving a view loses its choices.
 */
import Button from '@mui/material/Button';
import { type CSSProperties, useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { ClockCard } from './clock_card.tsx';
import type { CardOptions, ClockKind, ClockSize } from './clock_options.ts';
import { ClockStylePicker } from './settings/clock_style_picker.tsx';
import { showWorldClockSettings, WorldClockSettingsPanel } from './settings/world_clock_settings_panel.tsx';

/**
 * ClockCard falls back to this time only when its live clock gives none. Despite the name it is
 * 10:10:36.
 */
const noon = DateTime.wall(2027, 7, 4, 10, 10, 36);

const page: CSSProperties = { display: 'flex', flexWrap: 'wrap', gap: 16, padding: 16 };
/**
 * The record type demands a box for each ClockSize, so a new size fails to compile until it has
 * one here.
 */
const places: Readonly<Record<ClockSize, CSSProperties>> = {
  small: { width: 164, height: 164, padding: 12 },
  medium: { width: 344, height: 164, padding: 12 },
  large: { width: 344, height: 344, padding: 12 },
};

const sizes: readonly ClockSize[] = ['small', 'medium', 'large'];
const styleKeys = ['flip', 'dial', 'hands'] as const;

type Sample = readonly [kind: ClockKind, size: ClockSize, options?: CardOptions];

const manyCities = ['Asia/Shanghai', 'America/Buenos_Aires', 'Europe/Paris'];

/**
 * The keys become the titles of the views. The small analog clocks use one index for both dial and
 * hands, so four cards cover all styles of both.
 */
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

/**
 * The position can serve as the key because the samples never change their order. A sample without
 * options gets an empty object, so its clock shows the defaults.
 */
function Cards({ cards }: { readonly cards: readonly Sample[] }) {
  return (
    <main style={page}>
      {[...cards.entries()].map(([place, [kind, size, options = {}]]) => (
        <CardShell key={place} style={places[size]}>
          <ClockCard {...{ kind, size, options }} time={noon} isLive />
        </CardShell>
      ))}
    </main>
  );
}

/** World clocks with their settings, as a card has them. */
function WorldClocks() {
  const presenter = useService(presenterKey);
  // One state serves all three sizes, so a change made in the settings of one card shows on the
  // others too.
  const [options, setOptions] = useState<CardOptions>({});
  return (
    <main style={page}>
      {sizes.map(size => (
        <CardShell key={size} style={places[size]}>
          <ClockCard kind="worldClock" {...{ size, options }} time={noon} isLive />
          <Button onClick={() => showWorldClockSettings(presenter, { size, options, onChange: setOptions })}>
            设置
          </Button>
        </CardShell>
      ))}
    </main>
  );
}

function Styles() {
  // Each picker replaces only its own key and keeps the rest, so the dial previews show the chosen
  // hands and the other way round.
  const [options, setOptions] = useState<CardOptions>({ dial: 2 });
  return (
    <main style={{ display: 'grid', gap: 20, maxWidth: 720, padding: 16 }}>
      {styleKeys.map(key => (
        <ClockStylePicker
          key={key}
          optionKey={key}
          options={options}
          onChange={index => setOptions({ ...options, [key]: index })}
        />
      ))}
    </main>
  );
}

export const screen: RegisteredScreen = {
  title: '时钟',
  views: {
    ...Object.fromEntries(
      Object.entries(samples).map(([title, cards]) => [title, () => <Cards cards={cards} />]),
    ),
    设置: () => <WorldClocks />,
    // The callbacks do nothing, so the panel keeps getting the same four cities, whatever is
    // changed in it.
    城市: () => (
      <main style={{ maxWidth: 568, padding: 16 }}>
        <WorldClockSettingsPanel
          size="small"
          options={{ cities: [...manyCities, 'Europe/London'] }}
          onChange={() => {}}
          onClose={() => {}}
        />
      </main>
    ),
    样式: () => <Styles />,
  },
};
