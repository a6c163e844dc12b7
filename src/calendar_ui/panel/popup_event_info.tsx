/*
 * Lays out the details of an item as rows with an icon each. The row with the title is always
 * there; the others appear only when their text is neither null nor empty. The component keeps no
 * state: the texts come ready in info, while item decides which icons stand beside them. Rows
 * passed as children come last, below the tag.
 */
import DateRangeOutlined from '@mui/icons-material/DateRangeOutlined';
import LocalOfferOutlined from '@mui/icons-material/LocalOfferOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import NotesRounded from '@mui/icons-material/NotesRounded';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import type { ReactNode } from 'react';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { TrackerRecordIcon } from '../../trackers/look/tracker_record_icon.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { ColorSwatchDot } from '../../ui_common/colors/color_swatch_dot.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { LinkedText } from '../../ui_common/links/linked_text.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { DetailRow } from '../../ui_common/rows/detail_row.tsx';
import { useItemColor } from '../day/use_item_color.tsx';
import type { ItemInfo } from './item_info.ts';
import type { ItemRef } from './item_panels.ts';
import styles from './popup_event_info.module.css';

/**
 * Both info and item have to describe the same item, as the texts come from one and the icons from
 * the other.
 */
interface PopupEventInfoProps {
  readonly info: ItemInfo;
  /**
   * The kind chooses between a toggle and a coloured mark beside the title, and the category
   * chooses the icon of the calendar row. The id tells the toggle and the record icon which item
   * they stand for.
   */
  readonly item: ItemRef;
  /**
   * Gets the whole title or description, whichever was pressed. Copying and any word about it are
   * left to the caller.
   */
  readonly onCopy: (text: string) => void;
  /** Further rows, for items of this kind alone. */
  readonly children?: ReactNode;
}

/** The part of the panel that all items have. */
export function PopupEventInfo({ info, item, onCopy, children }: PopupEventInfoProps) {
  const { title, time, dayCount, repeats, reminders, description, location, calendar, tag } = info;
  // Used for the mark beside the title and for the dot of the calendar, so that the two match. The
  // tag takes the accent of the palette instead.
  const color = useItemColor(info.color);
  const { accent } = usePalette();
  return (
    <div className={styles.info}>
      <DetailRow
        icon={
          item.kind === 'todo' ? (
            <TodoCompletionToggle todoId={item.id} showsDay completedFallback={false} minTouchSize={40} />
          ) : (
            <span className={styles.mark} style={{ background: cssColor(color) }} />
          )
        }
      >
        <h2 className={`${styles.title} ${info.isCompleted ? styles.done : ''}`}>
          <Hint title="点击复制" describeChild>
            <button type="button" className={styles.copyTitle} onClick={() => onCopy(title)}>
              {title}
            </button>
          </Hint>
        </h2>
      </DetailRow>
      {time && (
        <DetailRow icon={<DateRangeOutlined titleAccess="时间" />}>
          {time}
          {dayCount > 1 && <div className={styles.quiet}>共{dayCount}天</div>}
        </DetailRow>
      )}
      {repeats && <DetailRow icon={<RepeatRounded titleAccess="重复" />}>{repeats}</DetailRow>}
      {reminders && <DetailRow icon={<NotificationsNoneRounded titleAccess="提醒" />}>{reminders}</DetailRow>}
      {description && (
        <DetailRow
          icon={
            <Hint title="点击复制">
              <button
                type="button"
                className={styles.copy}
                aria-label="复制描述"
                onClick={() => onCopy(description)}
              >
                <NotesRounded />
              </button>
            </Hint>
          }
        >
          <div className={styles.description}>
            <LinkedText text={description} />
          </div>
        </DetailRow>
      )}
      {location && (
        <DetailRow icon={<PlaceOutlined titleAccess="地点" />}>
          <span className={styles.location}>{location}</span>
        </DetailRow>
      )}
      {calendar && (
        <DetailRow
          icon={
            item.categoryId === 'default_category_record' ? (
              <TrackerRecordIcon itemId={item.id} size={16} />
            ) : (
              <ColorSwatchDot color={color} />
            )
          }
        >
          <span className={styles.calendar}>
            {info.isReadOnly && (
              <Hint title="只读日历，日程不可编辑或拖动">
                <span role="img" className={styles.lock}>
                  <LockOutlined />
                </span>
              </Hint>
            )}
            <span>{calendar}</span>
          </span>
        </DetailRow>
      )}
      {tag && (
        <DetailRow icon={<LocalOfferOutlined titleAccess="标签" />}>
          <PillBadge text={tag} color={accent} />
        </DetailRow>
      )}
      {children}
    </div>
  );
}
