import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import { useContext } from 'react';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './item_panel.module.css';
import { type ItemPanelProps, ItemPanelState } from './item_panel.ts';
import { PopupEventInfo } from './popup_event_info.tsx';

interface ItemPanelViewProps extends ItemPanelProps {
  /** Where a press beside it does not close it. */
  readonly hasBackButton?: boolean | undefined;
}

/** An item to read, with what can be done with it. */
export function ItemPanel({ item, onClose, hasBackButton = false }: ItemPanelViewProps) {
  const services = useContext(ServicesContext);
  const panel = useViewState(ItemPanelState, { services, item, onClose });
  const { info, todo } = panel;
  if (!info) return null;

  const actions = [
    todo && (
      <CvAppBarActionButton
        key="star"
        tooltip={todo.star ? '取消星标' : '标记星标'}
        icon={todo.star ? <StarRounded className={styles.starred} /> : <StarBorderRounded />}
        onClick={() => panel.toggleStar()}
      />
    ),
    panel.canEdit && (
      <CvAppBarActionButton key="edit" tooltip="编辑" icon={<EditOutlined />} onClick={() => panel.edit()} />
    ),
  ].filter(Boolean);
  return (
    <article className={styles.panel} aria-label={info.title}>
      {(hasBackButton || actions.length > 0) && (
        <header className={styles.bar}>
          {hasBackButton && (
            <CvAppBarActionButton tooltip="返回" icon={<ArrowBackRounded />} onClick={onClose} />
          )}
          <div className={styles.actions}>{actions}</div>
        </header>
      )}
      <PopupEventInfo info={info} item={item} onCopy={text => panel.copy(text)} />
    </article>
  );
}
