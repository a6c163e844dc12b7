/*
 * Shows the button for adding a calendar and runs the way that the user picks. Each way is an
 * entry whose value is a function, so nothing is started while the list is put together. The menu
 * hands back the chosen function, which is called at the end.
 */
import AccountCircleOutlined from '@mui/icons-material/AccountCircleOutlined';
import AddRounded from '@mui/icons-material/AddRounded';
import EditCalendarOutlined from '@mui/icons-material/EditCalendarOutlined';
import LinkRounded from '@mui/icons-material/LinkRounded';
import PhoneIphoneRounded from '@mui/icons-material/PhoneIphoneRounded';
import UploadFileRounded from '@mui/icons-material/UploadFileRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import { calendarActionsKey, offeredActions } from '../../events/calendars/calendar_actions.ts';
import { calendarSubscriptionsKey } from '../../events/calendars/calendar_subscriptions.ts';
import { showCalendarEditor } from '../../events/calendars/editor/show_calendar_editor.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';

/**
 * The button passes its own element along, as the place where the menu is anchored.
 */
export function AddCalendarButton() {
  const services = useContext(ServicesContext);
  return (
    <Button
      fullWidth
      startIcon={<AddRounded />}
      onClick={({ currentTarget }) => addCalendar(services, currentTarget)}
    >
      添加日历
    </Button>
  );
}

/** Asks how to add a calendar, unless there is only one way. */
async function addCalendar(services: Services, button: Anchor): Promise<void> {
  const { importSystemCalendar, addAccount, importFromFile } = services.get(calendarActionsKey);
  // Without a subscription service the value of that entry below is false instead of a function,
  // so there is nothing to run for it.
  const canSubscribe = services.find(calendarSubscriptionsKey) !== null;
  const entries = offeredActions([
    { value: () => showCalendarEditor(services), label: '创建空白日历', icon: EditCalendarOutlined },
    { value: importSystemCalendar, label: '系统设备日历', icon: PhoneIphoneRounded },
    { value: addAccount, label: '添加其他账号', icon: AccountCircleOutlined },
    {
      value: canSubscribe && (() => showCalendarEditor(services, { subscribes: true })),
      label: '通过网址订阅',
      icon: LinkRounded,
    },
    { value: importFromFile, label: '通过文件导入', icon: UploadFileRounded },
  ]);
  const place = { maxHeight: 260, leastHeight: 260 };
  // A single entry is taken directly, without a menu to open. An empty list gives undefined.
  const chosen =
    entries.length > 1
      ? await services.get(presenterKey).showAnchoredMenu([{ entries }], button, place)
      : entries[0]?.value;
  // Nothing happens when no way was chosen or none is on offer.
  await chosen?.();
}
