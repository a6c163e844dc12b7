import DateRangeOutlined from '@mui/icons-material/DateRangeOutlined';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import LocalOfferOutlined from '@mui/icons-material/LocalOfferOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import NotesRounded from '@mui/icons-material/NotesRounded';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import Tooltip from '@mui/material/Tooltip';
import type { ReactNode } from 'react';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { ColorSwatchDot } from '../../ui_common/colors/color_swatch_dot.tsx';
import { LinkedText } from '../../ui_common/links/linked_text.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { useItemColor } from '../day/use_item_color.tsx';
import type { ItemInfo } from './item_info.ts';
import type { ItemRef } from './item_panels.ts';
import styles from './popup_event_info.module.css';

interface PopupEventInfoProps {
  readonly info: ItemInfo;
  readonly item: ItemRef;
  readonly onCopy: (text: string) => void;
}

/** All that there is to know of an item. */
export function PopupEventInfo({ info, item, onCopy }: PopupEventInfoProps) {
  const { title, time, dayCount, repeats, reminders, description, location, calendar } = info;
  const color = useItemColor(info.color);
  return (
    <div className={styles.info}>
      <div className={styles.row}>
        <span className={styles.icon}>
          {item.kind === 'todo' ? (
            <TodoCompletionToggle todoId={item.id} showsDay completedFallback={false} minTouchSize={40} />
          ) : (
            <span className={styles.mark} style={{ background: cssColor(color) }} />
          )}
        </span>
        <h2 className={styles.title}>
          <Tooltip title="点击复制" describeChild>
            <button type="button" className={styles.copyTitle} onClick={() => onCopy(title)}>
              {title}
            </button>
          </Tooltip>
        </h2>
      </div>
      {time && (
        <Detail icon={<DateRangeOutlined titleAccess="时间" />}>
          {time}
          {dayCount > 1 && <div className={styles.quiet}>共{dayCount}天</div>}
        </Detail>
      )}
      {repeats && <Detail icon={<RepeatRounded titleAccess="重复" />}>{repeats}</Detail>}
      {reminders && <Detail icon={<NotificationsNoneRounded titleAccess="提醒" />}>{reminders}</Detail>}
      {description && (
        <Detail
          icon={
            <Tooltip title="点击复制">
              <button
                type="button"
                className={styles.copy}
                aria-label="复制备注"
                onClick={() => onCopy(description)}
              >
                <NotesRounded />
              </button>
            </Tooltip>
          }
        >
          <div className={styles.description}>
            <LinkedText text={description} />
          </div>
        </Detail>
      )}
      {location && (
        <Detail icon={<PlaceOutlined titleAccess="地点" />}>
          <span className={styles.location}>{location}</span>
        </Detail>
      )}
      {calendar && (
        <Detail icon={<ColorSwatchDot color={color} />}>
          <span className={styles.calendar}>
            {info.isReadOnly && (
              <Tooltip title="只读日历，日程不可编辑或拖动">
                <span role="img" className={styles.lock}>
                  <LockOutlined />
                </span>
              </Tooltip>
            )}
            <span>{calendar}</span>
          </span>
        </Detail>
      )}
      {info.tags.length > 0 && (
        <Detail icon={<LocalOfferOutlined titleAccess="标签" />}>
          <span className={styles.tags}>
            {info.tags.map(tag => (
              <PillBadge key={tag.id} text={tag.name} color={tag.color} />
            ))}
          </span>
        </Detail>
      )}
      {info.trackerName && <Detail icon={<InsightsRounded />}>追踪记录 · {info.trackerName}</Detail>}
    </div>
  );
}

function Detail({ icon, children }: { readonly icon: ReactNode; readonly children: ReactNode }) {
  return (
    <div className={styles.row}>
      <span className={styles.icon}>{icon}</span>
      <div className={styles.text}>{children}</div>
    </div>
  );
}
