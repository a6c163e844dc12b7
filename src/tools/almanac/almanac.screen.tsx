/*
 * Shows the almanac's pages, cards and panels side by side for the gallery, each view under its
 * own name. All views share one fixed day, and the cards and panels also share one table of sizes,
 * so the two can be compared directly.
 */
import type { CSSProperties } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { AlmanacDetailPage } from './almanac_detail_page.tsx';
import { AlmanacPanel } from './almanac_panel.tsx';
import { AuspiciousDayPickerPage } from './lucky_day_picker_page.tsx';
import { LuckyDaySearchPage } from './lucky_day_search_page.tsx';
import type { AlmanacCardSize } from './overview_almanac_card.ts';
import { OverviewAlmanacCard } from './overview_almanac_card.tsx';

/**
 * A fixed moment rather than the clock's, so that the views do not change from one day to the
 * next.
 */
const day = DateTime.wall(2027, 4, 5, 9, 30);

/**
 * At least as high as the window, so that the surface colour fills it even when a page is short.
 */
const page: CSSProperties = { minHeight: '100dvh', background: 'var(--cv-surface)' };
const cards: CSSProperties = { display: 'flex', flexWrap: 'wrap', gap: 16, padding: 16 };

/**
 * Width and height in pixels. A medium card is as wide as two small ones with the gap of 16
 * between them: 164 + 16 + 164 = 344.
 */
const sizes: readonly (readonly [AlmanacCardSize, width: number, height: number])[] = [
  ['small', 164, 164],
  ['medium', 344, 164],
  ['large', 344, 344],
  ['extraLarge', 344, 640],
];

export const screen: RegisteredScreen = {
  title: '老黄历',
  views: {
    黄历详情: () => (
      <main style={page}>
        <AlmanacDetailPage date={day} />
      </main>
    ),
    择吉日: () => (
      <main style={page}>
        <AuspiciousDayPickerPage startDate={day} />
      </main>
    ),
    吉日: () => (
      <main style={page}>
        <LuckyDaySearchPage activity="嫁娶" description="男娶女嫁，举行结婚大典的吉日。" startDate={day} />
      </main>
    ),
    // The day is also given as now, so the cards are drawn as for today. The handlers do nothing,
    // so a press on a card leaves its date as it is.
    卡片: () => (
      <main style={cards}>
        {sizes.map(([size, width, height]) => (
          <CardShell key={size} style={{ width, height, padding: 12 }}>
            <OverviewAlmanacCard
              {...{ size, date: day, now: day, options: {} }}
              onDateChange={() => {}}
              onSearchActivity={() => {}}
            />
          </CardShell>
        ))}
      </main>
    ),
    // The same shells and sizes as for the cards, but the panel takes no handlers.
    小组件: () => (
      <main style={cards}>
        {sizes.map(([size, width, height]) => (
          <CardShell key={size} style={{ width, height, padding: 12 }}>
            <AlmanacPanel size={size} date={day} />
          </CardShell>
        ))}
      </main>
    ),
  },
};
