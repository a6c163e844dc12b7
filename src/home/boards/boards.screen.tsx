/*
 * Registers three views for the gallery: the library of cards with `isSheetOnPhones` off and on,
 * and the settings of four cards. Each view works on a real `CardBoard` with the overview form, so
 * adding a card runs the same code as in the app. Its preferences drop what they are given and its
 * usage events go nowhere.
 */
import { type CSSProperties, useState } from 'react';
import { noUsageEvents } from '../../app_state/usage_events.ts';
import { LoadedPreferences } from '../../platform/loaded_preferences.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SampleDays } from '../cards/days/sample_days.tsx';
import { OverviewCardPreview } from '../overview/overview_card_preview.tsx';
import { WidgetBoardItem } from './board_item.ts';
import { CardBoard } from './card_board.ts';
import { CardSettings } from './card_settings.tsx';
import { ComponentLibrary } from './component_library.tsx';
import { overviewBoardForm } from './overview_board_form.ts';

class NoPreferences extends LoadedPreferences {
  /**
   * Resolves without storing, so the board takes each save as done and shows no error.
   */
  async write(): Promise<void> {}
}

const cards = [
  new WidgetBoardItem('analogClock', 'small'),
  new WidgetBoardItem('flipClock', 'medium'),
  new WidgetBoardItem('almanac', 'extraLarge'),
  new WidgetBoardItem('arrange', 'medium'),
] as const;

function useSampleBoard() {
  // The initializer runs once per mounted view, so the board and its cards survive later renders.
  // `load` is not needed, since the constructor already reads the cards.
  const [board] = useState(() => new CardBoard(overviewBoardForm, new NoPreferences(), noUsageEvents));
  return board;
}

const ground: CSSProperties = {
  boxSizing: 'border-box',
  maxWidth: 780,
  margin: '0 auto',
  padding: 16,
  background: 'var(--cv-overlay)',
};

function Library({ isSheetOnPhones }: { readonly isSheetOnPhones: boolean }) {
  const board = useSampleBoard();
  return (
    <main style={ground}>
      <ComponentLibrary
        title="组件库"
        {...{ board, isSheetOnPhones }}
        preview={card => <OverviewCardPreview card={card} />}
        onAdd={card => board.add(card)}
        onClose={() => {}}
      />
    </main>
  );
}

function Settings() {
  const board = useSampleBoard();
  // Runs on every render, which is harmless only because `add` returns false and changes nothing
  // for a card that is there.
  for (const card of cards) board.add(card);
  return (
    <SampleDays>
      <main style={ground}>
        {cards.map(card => (
          <CardSettings key={card.id} board={board} item={card} />
        ))}
      </main>
    </SampleDays>
  );
}

export const screen: RegisteredScreen = {
  title: '组件库',
  views: {
    对话框: () => <Library isSheetOnPhones={false} />,
    底部面板: () => <Library isSheetOnPhones />,
    卡片设置: () => <Settings />,
  },
};
