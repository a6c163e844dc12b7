/*
 * Draws the top of the page: title and greeting, the buttons that change the board, and the box
 * for a quick plan. The edit mode lives on `page.board`, and nothing here subscribes to it, so the
 * header follows a change of mode when its parent renders again. The time of day comes from the
 * ticker instead, to which the titles listen themselves.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import RestartAltRounded from '@mui/icons-material/RestartAltRounded';
import WidgetsOutlined from '@mui/icons-material/WidgetsOutlined';
import Button from '@mui/material/Button';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { AccountAvatarButton } from '../../ui_common/account/account_avatar_button.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { SettingsButton } from '../../ui_common/pages/settings_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { FoldGap } from '../boards/grid/layout_card_grid.ts';
import { HeaderWeatherChip } from '../cards/weather/header_weather_chip.tsx';
import { dayTitle, greetingAt } from './greeting.ts';
import styles from './overview_header.module.css';
import type { OverviewPageState } from './overview_page.ts';
import { QuickCreateBox } from './quick_create_box.tsx';

interface OverviewHeaderProps {
  readonly page: OverviewPageState;
  readonly fold: FoldGap | null;
}

export function OverviewHeader({ page, fold }: OverviewHeaderProps) {
  // The first column ends where the strip of the fold begins, and the column gap is as wide as the
  // strip, so nothing lies across it. A fold from 368 to 416 gives `368px 1fr` with a gap of 48
  // pixels. Without a fold, the style sheet alone decides.
  const sides = fold && {
    gridTemplate: `"titles toolbar" "create ." / ${fold.left}px 1fr`,
    columnGap: fold.right - fold.left,
  };
  return (
    <header className={styles.header} style={sides ?? undefined}>
      <Titles isEditing={page.board.isEditing} />
      <Toolbar page={page} />
      <QuickCreateBox />
    </header>
  );
}

function Titles({ isEditing }: { readonly isEditing: boolean }) {
  const { clock } = useService(deviceKey);
  const { minutes } = useService(tickerKey);
  const isPhone = usePhoneLayout();
  // Title and greeting are worked out again when `minutes` notifies, so both move on while the
  // page stays open.
  const title = useNotifier(minutes, () => dayTitle(clock.now));
  const greeting = useNotifier(minutes, () => greetingAt(clock.now));
  return (
    <div className={styles.titles}>
      <div>
        <div className={styles.today}>
          <h1>{title}</h1>
          <HeaderWeatherChip />
        </div>
        <p>{isEditing ? '长按拖动组件，或通过菜单调整尺寸与顺序' : greeting}</p>
      </div>
      {isPhone && <AccountAvatarButton />}
      <SettingsButton />
    </div>
  );
}

function Toolbar({ page }: Pick<OverviewHeaderProps, 'page'>) {
  // The last button sets the opposite of this value. The reset asks no question first, because
  // `page.reset` offers to take it back for five seconds.
  const { isEditing } = page.board;
  return (
    <div className={styles.toolbar}>
      {isEditing && (
        <Button startIcon={<RestartAltRounded />} onClick={() => page.reset()}>
          恢复默认
        </Button>
      )}
      <Button startIcon={<WidgetsOutlined />} onClick={() => page.addCards()}>
        组件
      </Button>
      <Button
        startIcon={isEditing ? <CheckRounded /> : <EditOutlined />}
        onClick={() => page.board.setEditing(!isEditing)}
      >
        {isEditing ? '完成' : '编辑'}
      </Button>
    </div>
  );
}
