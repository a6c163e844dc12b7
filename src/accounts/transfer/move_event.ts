/*
 * Leads the user through moving one event to another calendar. An unfinished earlier move is
 * looked up first, because it decides whether the user is asked to continue, to give up or simply
 * to confirm. The transfer then runs, and a toast tells whether the event has already left its old
 * calendar or will do so after syncing. Failures end in a toast too, worded by the kind of error
 * and by how far the noted transfer got.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { accountTypeOf } from '../../events/operations/calendar_rights.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { HttpError } from '../../platform/http.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { describeRefusal } from './describe_refusal.ts';
import type { EventTransfer } from './event_transfer.ts';
import type { NotedTransfer } from './transfer_journal.ts';

/**
 * "continue" resumes the noted transfer, "giveUp" drops it and leads on to a fresh confirmation,
 * and null ends without moving.
 */
type Answer = 'move' | 'continue' | 'giveUp' | null;

/** Asks, moves and says what has come of it. False when the event stays where it is. */
export async function moveEvent(
  services: Services,
  transfer: EventTransfer,
  event: CalendarEvent,
  edited: CalendarEvent,
): Promise<boolean> {
  const toasts = services.get(toastCenterKey);
  try {
    const noted = await transfer.findUnfinished(event.id);
    let answer = noted && (await askForUnfinished(services, noted, edited));
    if (answer === 'giveUp') await transfer.giveUp(event.id);
    // After giving up, the user is asked again for the new move. Declining then returns false, but
    // the earlier transfer has already been given up.
    if (!noted || answer === 'giveUp') answer = await confirmEventMove(services, event, edited);
    if (!answer) return false;
    // The wait runs only when the transfer reports that it isn't complete. Either way the result
    // is true; only the wording of the toast differs.
    const isDone =
      (await transfer.transferEvent(event, edited, { resume: answer === 'continue' })) ||
      (await leavesSoon(services, event));
    toasts.showSuccessToast(isDone ? '日程已移动' : '日程已复制，同步到云端后从原日历中移除');
    return true;
  } catch (error) {
    console.warn(`[EventTransfer] failed=${error instanceof Error ? error.name : error}`);
    // Read again because the failed attempt may have got further than the note fetched at the
    // start. If this lookup fails too, null stands in, so the first error still reaches the user.
    const noted = await transfer.findUnfinished(event.id).catch(() => null);
    toasts.showOverlayToast(describeTransferError(error, isCopyMade(noted)));
    return false;
  }
}

/** Waits a moment for the event to leave its old calendar: as a rule the cloud has the copy at once. */
function leavesSoon(services: Services, { id }: CalendarEvent): Promise<boolean> {
  const { clock } = services.get(deviceKey);
  const { generation } = services.get(calendarMoveLockKey);
  const isGone = () => services.get(eventManagerKey).findStored(id) === null;
  return new Promise(resolve => {
    // Runs on whichever comes first, the event's disappearance or the 5 second limit, and releases
    // both the listener and the timer. At the limit the store is checked once more, so the promise
    // resolves to false if the event is still there and never rejects for lateness.
    const end = () => {
      stop();
      cancel();
      resolve(isGone());
    };
    const stop = generation.listen(() => isGone() && end());
    const cancel = clock.after(5_000, end);
  });
}

/**
 * The phase alone isn't enough: a copy can exist while it is still "prepared". For example, the
 * Google side notes created: true before it settles the changed days, and that already counts
 * here.
 */
function isCopyMade(noted: NotedTransfer | null): boolean {
  return (
    noted !== null && (noted.phase !== 'prepared' || noted.state.created === true || 'id' in noted.state)
  );
}

/**
 * A refusal with its own wording wins. Whether a copy was made matters just for errors that aren't
 * HttpErrors; those are told apart by certificate trouble or other connection failure.
 */
function describeTransferError(error: unknown, isCopyMade: boolean): string {
  const refusal = describeRefusal(error);
  if (refusal !== null) return refusal;
  if (!(error instanceof HttpError)) {
    return isCopyMade
      ? '移动未完成，已保存的日程会保留。请稍后选择同一目标日历重试。'
      : '移动未完成，已保存的日程会保留，请稍后重试。';
  }
  return error.kind === 'certificate'
    ? '与日历服务器的安全连接中断，移动未完成，请稍后选择同一目标分类继续移动。'
    : '连接日历服务器失败或响应超时，移动未完成，请检查网络后选择同一目标分类重试。';
}

async function confirmEventMove(
  services: Services,
  event: CalendarEvent,
  { categoryId }: CalendarEvent,
): Promise<Answer> {
  const isMeant = await services.get(presenterKey).showConfirmDialog({
    title: '移动日程？',
    message: messageOf(services, event, categoryId),
    confirmLabel: '移动',
  });
  return isMeant ? 'move' : null;
}

/** Once the event is gone from its old calendar, the move can only go on. */
async function askForUnfinished(
  services: Services,
  { phase, baseline, to }: NotedTransfer,
  edited: CalendarEvent,
): Promise<Answer> {
  // Continuing is offered only if the user has picked the same target as last time. For another
  // target the message names the original one, or says that it no longer exists.
  const isSameWay = to.categoryId === edited.categoryId;
  const canGiveUp = phase !== 'source_deleted';
  // The text describes the event as noted when the move began; the edited one fills in if the
  // baseline is empty.
  const [event = edited] = baseline;
  const isReached = services.get(calendarAccountManagerKey).findCalendarCategory(to.categoryId) !== null;
  const otherWay = isReached
    ? `已有未完成的移动，请先选择原目标日历并重试\n原目标日历：${categoryDisplayName(services, to.categoryId)}`
    : '上次移动没有完成，它的目标日历已不存在。';
  const message = isSameWay
    ? `${messageOf(services, event, to.categoryId)}\n将按上次确认的内容继续移动。`
    : otherWay;
  return services.get(presenterKey).showChoiceDialog<Answer>({
    title: '继续移动日程？',
    message: canGiveUp ? `${message}\n\n放弃上次移动后，目标日历中可能留有一份副本，请检查。` : message,
    choices: [
      ...(isSameWay ? [{ value: 'continue', label: '继续移动' } as const] : []),
      ...(canGiveUp ? [{ value: 'giveUp', label: '放弃上次移动' } as const] : []),
    ],
  });
}

function messageOf(services: Services, { categoryId, recurrence }: CalendarEvent, toId: string): string {
  const [from, to] = [categoryId, toId].map(id => categoryDisplayName(services, id));
  const ofSeries = recurrence ? '\n所有重复日程将一起移动，已修改或取消的日期也会保留。' : '';
  // The cloud brings only the user's own calendars to their phone.
  const calendars = services.get(calendarAccountManagerKey);
  // The extra line needs three things: a local source, a target that isn't local and a signed-in
  // user. A move between two local calendars leaves it out.
  const [isOwn, isStillOwn] = [categoryId, toId].map(id => accountTypeOf(calendars, id) === 'local');
  const leavesPhone = isOwn && !isStillOwn && services.find(userManagerKey)?.isSignedIn;
  const onPhone = leavesPhone ? '\n手机等其他设备也要关联这个账号，才会显示和提醒它。' : '';
  return `从：${from}\n到：${to}\n\n移动后，原日历中将不再显示此日程。${onPhone}${ofSeries}`;
}

function categoryDisplayName(services: Services, id: string): string {
  const calendars = services.get(calendarAccountManagerKey);
  // An unknown calendar is shown by its id and a missing account by nothing, so "abc" with neither
  // reads "abc · ".
  return `${calendars.findCalendarCategory(id)?.name ?? id} · ${calendars.accountOf(id)?.displayName ?? ''}`;
}
