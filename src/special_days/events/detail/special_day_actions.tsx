/*
 * Draws the buttons that share, star, edit and delete the special day held by a SpecialDayState.
 * That state decides which of them appear, and each click goes back to one of its methods, so
 * nothing is remembered here.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import EditRounded from '@mui/icons-material/EditRounded';
import IosShareRounded from '@mui/icons-material/IosShareRounded';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import { AppBarAction } from './app_bar_action.tsx';
import styles from './special_day_actions.module.css';
import type { SpecialDayState } from './special_day_page.ts';

/**
 * Sharing and changing are asked separately: a day in a read-only category may still offer
 * sharing, while star, edit and delete are left out together.
 */
export function SpecialDayActions({ day }: { readonly day: SpecialDayState }) {
  const { item } = day;
  // The item is null until the state has found its day. The star button reads item.star, so this
  // check has to come first.
  if (!item) return null;
  return (
    <>
      {day.canShare && (
        <AppBarAction
          compactIcon={ShareOutlined}
          wideIcon={IosShareRounded}
          tooltip="分享"
          onClick={() => day.share()}
        />
      )}
      {day.canChange && (
        <>
          <AppBarAction
            compactIcon={item.star ? StarRounded : StarBorderRounded}
            wideIcon={item.star ? StarRounded : StarBorderRounded}
            tooltip={item.star ? '取消星标' : '星标'}
            className={item.star ? styles.starred : undefined}
            onClick={() => day.toggleStar()}
          />
          <AppBarAction
            compactIcon={EditOutlined}
            wideIcon={EditRounded}
            tooltip="编辑"
            onClick={event => day.edit(event.currentTarget)}
          />
          <AppBarAction
            compactIcon={DeleteOutlineRounded}
            wideIcon={DeleteOutlined}
            tooltip="删除"
            onClick={() => day.remove()}
          />
        </>
      )}
    </>
  );
}
