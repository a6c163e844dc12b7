import VerifiedUserOutlined from '@mui/icons-material/VerifiedUserOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext } from 'react';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AccountSign } from './account_sign.tsx';
import styles from './select_account_list_widget.module.css';
import { type SelectAccountListProps, SelectAccountListState } from './select_account_list_widget.ts';
import { tellAdded } from './tell_added.ts';

/** The page 添加第三方账号, which closes once there is one more. */
export function AddAccountPage() {
  const services = useContext(ServicesContext);
  const { close } = usePageFrame();

  function showLinked(): void {
    close();
    tellAdded(services, '账号已关联');
  }

  return <SelectAccountListWidget onLinked={showLinked} />;
}

/** The services whose calendars can be linked. */
export function SelectAccountListWidget({ onLinked }: SelectAccountListProps) {
  const services = useContext(ServicesContext);
  const list = useViewState(SelectAccountListState, { services, onLinked });
  return (
    <div className={styles.page}>
      <ul className={styles.kinds}>
        {list.kinds.map(kind => (
          <li key={kind.title}>
            <ButtonBase className={styles.kind} onClick={() => void list.choose(kind)}>
              <AccountSign kind={kind} />
              <span>
                <strong>{kind.title}</strong>
                <span className={styles.subtitle}>{kind.subtitle}</span>
              </span>
            </ButtonBase>
          </li>
        ))}
      </ul>
      <aside className={styles.privacy}>
        <VerifiedUserOutlined />
        <div>
          <h2>隐私与同步说明</h2>
          为保护隐私，第三方日历的账号密码、授权令牌和日程内容不会同步到Corvel日历云端；当前设备仅直接连接对应日历服务。如需多设备使用，请在每台设备分别订阅或授权。
        </div>
      </aside>
    </div>
  );
}
