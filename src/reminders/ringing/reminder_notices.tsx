/*
 * Draws corner cards for three matters: reminders that rang or were missed, a reminder that waits
 * for the network, and the question whether to remind in the background. Each card follows its own
 * notifier, so several can stand at once. Answers go back to the ringing reminders or to
 * background ringing, whose changed values then take the card away. Only the tick for starting at
 * log-in is state of this component.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import NotificationsActiveOutlined from '@mui/icons-material/NotificationsActiveOutlined';
import NotificationsOffOutlined from '@mui/icons-material/NotificationsOffOutlined';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import { useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { shortened } from '../../base/text/shortened.ts';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import { CornerCard } from '../../ui_common/feedback/corner_card.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { backgroundRingingKey } from '../settings/background_ringing.ts';
import { ReminderLines } from './reminder_lines_view.tsx';
import styles from './reminder_notices.module.css';
import { type ReminderNotice, ringingRemindersKey } from './ringing_reminders.ts';
import { homeScreenHelp, windowNoticesKey } from './window_notices.ts';

/** What has rung or was missed, until it is read, and the question that follows the first reminder. */
export function ReminderNotices() {
  const ringing = useService(ringingRemindersKey);
  const background = useService(backgroundRingingKey);
  const notices = useNotifier(ringing.notices);
  const isAsking = useNotifier(background.isAsking);
  const waitsFor = useNotifier(background.waitsFor);
  const desktop = useService(windowNoticesKey);
  const { ringsWhenClosed } = useService(deviceKey).abilities;
  const account = useAccount();
  // True only where closing the app ends the reminders and an account would help. The comparison
  // with `false` matters: without an account service the value is undefined, and no log-in is
  // offered. A page that must first go to the home screen gets that hint instead.
  const needsAccount = !ringsWhenClosed && !desktop.needHomeScreen && account?.isSignedIn === false;
  // Ticked from the start. It is held here and not in the card, so the choice outlives a card that
  // goes and comes back.
  const [startsAtLogIn, setStartsAtLogIn] = useState(true);

  // Runs straight from the press, because browsers may refuse to ask for notification permission
  // without one. Nothing waits for the outcome of `ask`.
  function agree() {
    // The tick stays true even where its checkbox is not drawn, so `canStartAtLogIn` has to be
    // checked as well, or a device without that ability would be told to start at log-in.
    background.answer(true, background.canStartAtLogIn && startsAtLogIn);
    void desktop.ask();
  }

  // Decides the title for the whole card. If one notice has rung and another was missed, this is
  // false: the title is the plain one, and the missed row carries the mark itself. An empty list
  // gives true, which does no harm as the card is then not drawn.
  const isMissed = notices.every(notice => notice.isMissed);
  // Either a sentence or `false`, and the card shows it only when everything in it was missed. The
  // two cases exclude each other, since `needsAccount` is false wherever the home screen is
  // needed.
  const reason = desktop.needHomeScreen
    ? `${homeScreenHelp.title}。`
    : needsAccount && '没有登录账号，关闭Corvel日历后不会提醒。';
  // The two cards that ask are split by `needHomeScreen`, so at most one of them is drawn. The
  // close button of the first card passes the ids of the notices drawn just now, so one that
  // arrives later is not closed unread.
  return (
    <>
      {notices.length > 0 && (
        <CornerCard
          icon={NotificationsActiveOutlined}
          title={isMissed ? '错过的提醒' : '提醒'}
          summary={summaryOf(notices)}
          newest={notices[0]?.reminder.id}
          text={isMissed && reason}
          actions={isMissed && needsAccount && <Button onClick={() => account?.signIn()}>登录账号</Button>}
          titleButton={
            <CvAppBarActionButton
              tooltip="知道了"
              icon={<CloseRounded />}
              size={32}
              iconSize={18}
              onClick={() => ringing.close(notices.map(({ reminder }) => reminder.id))}
            />
          }
        >
          <div className={styles.list}>
            {notices.map(notice => (
              <NoticeRow
                key={notice.reminder.id}
                notice={notice}
                saysMissed={notice.isMissed && !isMissed}
                onOpen={() => ringing.open(notice.reminder)}
              />
            ))}
          </div>
        </CornerCard>
      )}
      {waitsFor && (
        <CornerCard
          icon={CloudOffOutlined}
          title="联网后才能提醒"
          text={
            waitsFor === 'network'
              ? '手机现在没有网络。关闭Corvel日历后，刚设的提醒要等联网才会响。'
              : '手机现在没有网络。联网后请再打开一次Corvel日历，不然关闭时，刚设的提醒不会响。'
          }
          actions={<Button onClick={() => background.noteReport(background.saved, null)}>知道了</Button>}
        />
      )}
      {isAsking && desktop.needHomeScreen && (
        <CornerCard
          icon={NotificationsOffOutlined}
          title={homeScreenHelp.title}
          text={homeScreenHelp.text}
          actions={<Button onClick={() => background.answer(false)}>知道了</Button>}
        />
      )}
      {isAsking && !desktop.needHomeScreen && (
        <CornerCard
          icon={NotificationsActiveOutlined}
          title={ringsWhenClosed ? '关闭窗口后也提醒你吗？' : '到点用通知提醒你吗？'}
          text={
            ringsWhenClosed
              ? 'Corvel日历会留在后台，到点照常响铃。以后可以在“声音与提醒”中更改。'
              : '只要登录了账号，关闭Corvel日历也能收到。以后可以在“声音与提醒”中更改。'
          }
          actions={
            <>
              <Button onClick={() => background.answer(false)}>不用</Button>
              <Button variant="contained" onClick={agree}>
                {ringsWhenClosed ? '继续提醒' : '允许通知'}
              </Button>
            </>
          }
        >
          {background.canStartAtLogIn && (
            <FormControlLabel
              className={styles.choice ?? ''}
              label="开机自启，重启电脑后也能提醒"
              slotProps={{ typography: { variant: 'caption' } }}
              control={
                <Checkbox
                  size="small"
                  checked={startsAtLogIn}
                  onChange={event => setStartsAtLogIn(event.target.checked)}
                />
              }
            />
          )}
        </CornerCard>
      )}
    </>
  );
}

/** What the folded card says: "产品周会 等3条". */
function summaryOf(notices: readonly ReminderNotice[]): string {
  // The first notice stands for all of them. An empty list gives an empty text.
  const title = notices[0]?.reminder.title ?? '';
  // The count includes the notice that is named: 买票 and one more give "买票 等2条". A single notice
  // keeps its whole title, as no count has to fit beside it.
  return notices.length > 1 ? `${shortened(title, 6)} 等${notices.length}条` : title;
}

interface NoticeRowProps {
  readonly notice: ReminderNotice;
  /**
   * Set only in a mixed list. Where everything was missed, the title of the card says so once for
   * all rows.
   */
  readonly saysMissed: boolean;
  readonly onOpen: () => void;
}

function NoticeRow({ notice: { reminder }, saysMissed, onOpen }: NoticeRowProps) {
  return (
    <button type="button" className={styles.notice} onClick={onOpen}>
      <span className={styles.title}>{reminder.title}</span>
      {saysMissed && <span className={styles.missed}>错过</span>}
      <ReminderLines reminder={reminder} className={styles.body} />
    </button>
  );
}
