import AddRounded from '@mui/icons-material/AddRounded';
import DashboardCustomizeOutlined from '@mui/icons-material/DashboardCustomizeOutlined';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import Button from '@mui/material/Button';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { monthCardLayoutKey } from '../boards/card_board.ts';
import styles from './month_cards_footer.module.css';

/** Buttons below the cards, for what can be done with all of them. */
export function MonthCardsFooter({ onAdd }: { readonly onAdd: () => void }) {
  const board = useService(monthCardLayoutKey);
  const isEditing = useNotifier(board, () => board.isEditing);
  const isUnsaved = useNotifier(board, () => board.error !== null);
  return (
    <footer className={styles.footer}>
      {isUnsaved ? (
        <Button size="small" startIcon={<RefreshRounded />} onClick={() => board.save()}>
          布局未保存，重试
        </Button>
      ) : (
        <>
          {isEditing && (
            <Button size="small" startIcon={<AddRounded />} onClick={onAdd}>
              添加小组件
            </Button>
          )}
          {/* One button for both, so that it keeps the focus. */}
          <Button
            size="small"
            color={isEditing ? 'primary' : 'inherit'}
            className={(isEditing && styles.done) || ''}
            startIcon={!isEditing && <DashboardCustomizeOutlined />}
            onClick={() => board.setEditing(!isEditing)}
          >
            {isEditing ? '完成' : '管理卡片'}
          </Button>
        </>
      )}
    </footer>
  );
}
