import CloseRounded from '@mui/icons-material/CloseRounded';
import { showWorldClockSettings } from '../../tools/clocks/settings/world_clock_settings_panel.tsx';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import type { WidgetBoardItem } from './board_item.ts';
import type { CardBoard } from './card_board.ts';
import { CardSettings } from './card_settings.tsx';
import { cardSpans } from './card_size.ts';

/** Opens the settings of a card, if its kind has any. Each change counts at once, and only for this size. */
export async function showCardSettings<Kind extends string>(
  presenter: Presenter,
  board: CardBoard<Kind>,
  item: WidgetBoardItem<Kind>,
): Promise<void> {
  const { kind, size } = item;
  const { title, isConfigurable } = board.kinds[kind];
  if (!isConfigurable) return;
  if (kind === 'worldClock' && size !== 'extraLarge') {
    return showWorldClockSettings(presenter, {
      size,
      options: board.optionsOf(item),
      onChange: options => board.setOptions(item, options),
    });
  }
  const isClock = kind.endsWith('Clock');
  await presenter.showAdaptiveFormSheet(
    `${title} · ${cardSpans[size].label}`,
    () => <CardSettings board={board} item={item} />,
    {
      maxWidth: isClock ? 680 : 560,
      growsDownwards: isClock,
      titleButton: close => (
        <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭组件设置" onClick={() => close(null)} />
      ),
    },
  );
}
