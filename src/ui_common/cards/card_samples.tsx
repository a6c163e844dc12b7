/*
 * Lays out the parts of cards on one page, with fixed data, so that their looks can be compared.
 * Headings, empty states and badges are shown with short and long texts, with and without actions.
 * One empty state is repeated in cards of three heights, each a size container, so that styles can
 * respond to the height.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CloudOutlined from '@mui/icons-material/CloudOutlined';
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { ServicesContext } from '../state/services_context.tsx';
import styles from './card_samples.module.css';
import { CardShell } from './card_shell.tsx';
import { copyTextWithToast } from './copy_text_with_toast.ts';
import { DayHeaderLabel } from './day_header_label.tsx';
import { EmptyState } from './empty_state.tsx';
import { PillBadge } from './pill_badge.tsx';

/**
 * Its run does nothing: the buttons are there for their looks.
 */
const create = { label: '新建日程', run() {} };
/**
 * A fixed day instead of the clock's keeps the page the same whenever it is opened. One heading
 * shows this day itself, the other a day 128 days later.
 */
const today = DateTime.wall(2025, 7, 26);
const add = (
  <Button size="small" startIcon={<AddRounded />}>
    新建日程
  </Button>
);

export function CardSamples() {
  return (
    <main className={styles.page}>
      <h1>卡片</h1>
      <CardShell>
        <DayHeaderLabel date={today} today={today} trailing={add} />
      </CardShell>
      <CardShell>
        <DayHeaderLabel date={today.addDays(128)} today={today} />
      </CardShell>
      <EmptyState look="line" icon={EventAvailableRounded} text="今日暂无日程" action={create} />
      <EmptyState
        look="line"
        icon={EventAvailableRounded}
        text="接下来的三十天里还没有安排，可以从日历里选一天，或者把别处的日程导入进来"
      />
      <CardShell>
        <EmptyState look="section" icon={EventAvailableRounded} text="今日暂无日程" action={create} />
      </CardShell>
      {[280, 160, 60].map(height => (
        <CardShell key={height} style={{ height, padding: 0, containerType: 'size' }}>
          <EmptyState
            icon={CloudOutlined}
            text="今天的天气"
            hint="天气暂未更新"
            action={{ label: '更新', run() {} }}
          />
        </CardShell>
      ))}
      <CardShell className={styles.row}>
        <PillBadge text="今天" color={0xff2196f3} />
        <PillBadge text="还有" color={0xffffeb3b} />
        <PillBadge text="已过" />
        <PillBadge text="一个很长的标签，放不下的部分会被省略，而不会把后面的内容挤走" />
      </CardShell>
      <CopyButton />
    </main>
  );
}

/**
 * The one sample that really acts: it writes to the clipboard and shows a toast.
 */
function CopyButton() {
  // Takes the whole container, since copyTextWithToast looks up both the device and the toast
  // centre in it. Both must be provided by the time of the click.
  const services = useContext(ServicesContext);
  return (
    <CardShell className={styles.row}>
      <Button
        variant="outlined"
        onClick={() => copyTextWithToast(services, '相差 128 天', { isGone: false })}
      >
        复制
      </Button>
    </CardShell>
  );
}
