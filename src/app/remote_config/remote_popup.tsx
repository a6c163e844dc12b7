import CloseRounded from '@mui/icons-material/CloseRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import colors from './campaign_colors.module.css';
import type { RemoteAdSlot } from './remote_ad_slot.ts';
import styles from './remote_popup.module.css';
import { RemotePopupState } from './remote_popup.ts';
import { useRemotePicture } from './use_remote_picture.tsx';

export function showRemotePopup(services: Services, slot: RemoteAdSlot): Promise<unknown> {
  return services
    .get(presenterKey)
    .showSharedDialog(titleOf(slot), close => <RemotePopup slot={slot} close={() => close(null)} />, {
      header: () => null,
      width: 388,
      staysOnOutsidePress: true,
    });
}

function titleOf({ title }: RemoteAdSlot): string {
  return title || '限时活动';
}

interface RemotePopupProps {
  readonly slot: RemoteAdSlot;
  readonly close: () => void;
}

function RemotePopup({ slot, close }: RemotePopupProps) {
  const services = useContext(ServicesContext);
  const popup = useViewState(RemotePopupState, { services, slot, close });
  const picture = useRemotePicture(slot.imageUrl);
  const { secondsLeft, hasCloseButton } = popup;
  return (
    <div className={`${colors.campaign} ${styles.card}`} data-style={slot.styleToken}>
      <div className={styles.top}>
        <div className={styles.texts}>
          {slot.badge && <span className={styles.badge}>{slot.badge}</span>}
          <h2>{titleOf(slot)}</h2>
          {slot.text && <p>{slot.text}</p>}
        </div>
        {picture && <img className={styles.picture} src={picture} alt="" />}
      </div>
      <ButtonBase className={styles.open} onClick={() => popup.openLink()}>
        {slot.buttonText}
      </ButtonBase>
      {secondsLeft > 0 && <p className={styles.countdown}>{secondsLeft} 秒后自动关闭</p>}
      {hasCloseButton && (
        <ButtonBase className={styles.close} aria-label="关闭" onClick={close}>
          <CloseRounded />
        </ButtonBase>
      )}
    </div>
  );
}
