/*
 * Small controls that show star, lock and tag of a tracker and change them by a press. They keep
 * no state of their own: what they show is read from the item or the record manager on each
 * render, and a press goes to the shared tracker actions or to the tag sheet. The new look
 * therefore appears once the parent draws again with the changed item.
 */
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LabelRounded from '@mui/icons-material/LabelRounded';
import LockOpenOutlined from '@mui/icons-material/LockOpenOutlined';
import LockRounded from '@mui/icons-material/LockRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext } from 'react';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import type { RecordCategory } from '../data/record_category.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { toggleTrackerLockWithVerification, toggleTrackerStar } from '../list/tracker_actions.ts';
import { openTrackerTagSheet } from '../list/tracker_tags.tsx';
import styles from './tracker_marks.module.css';

/**
 * The item is taken as it is now; a caller has to pass the new one after a change.
 */
interface MarkProps {
  readonly item: RecordCategory;
}

/** Star and lock of a tracker, to be turned by a press. */
export function StarAndLock({ item }: MarkProps) {
  // The actions get the whole set of services. Locking goes through an action with verification,
  // so a press on the lock need not change it.
  const services = useContext(ServicesContext);
  // Each flag picks icon, tooltip and colour together. The tooltip names what the press will do,
  // not the present state: a starred item shows a filled star and offers 取消星标.
  const { isStar, isLock } = item;
  return (
    <>
      <CvAppBarActionButton
        icon={isStar ? <StarRounded /> : <StarBorderRounded />}
        tooltip={isStar ? '取消星标' : '添加星标'}
        density="compact"
        className={isStar ? styles.star : styles.off}
        onClick={() => toggleTrackerStar(services, item)}
      />
      <CvAppBarActionButton
        icon={isLock ? <LockRounded /> : <LockOpenOutlined />}
        tooltip={isLock ? '解锁' : '加锁'}
        density="compact"
        className={isLock ? styles.lock : styles.off}
        onClick={() => toggleTrackerLockWithVerification(services, item)}
      />
    </>
  );
}

/** The tag of a tracker, to be changed by a press. Without a tag it shows `emptyLabel`, or only its icon. */
export function TagButton({ item, emptyLabel = '' }: MarkProps & { readonly emptyLabel?: string }) {
  const services = useContext(ServicesContext);
  // The name is looked up through the manager for this item; an empty string means that it has no
  // tag.
  const tag = useService(recordManagerKey).tagNameOf(item);
  // A real tag wins over the fallback: with the tag 健康 the label is 健康, whatever `emptyLabel`
  // says. If both are empty the text is left out, and the hint and the aria-label still say what
  // the button does.
  const label = tag || emptyLabel;
  return (
    <Hint title={tag === '' ? '设置标签' : `标签：${tag}`}>
      <ButtonBase
        aria-label={tag === '' ? '设置标签' : `标签，${tag}`}
        className={`${styles.tag} ${tag === '' ? styles.off : styles.chosen}`}
        onClick={() => openTrackerTagSheet(services, item.name)}
      >
        {tag === '' ? <LabelOutlined /> : <LabelRounded />}
        {label !== '' && <span className={styles.tagName}>{label}</span>}
      </ButtonBase>
    </Hint>
  );
}
