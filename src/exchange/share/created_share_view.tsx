import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import styles from './created_share_view.module.css';
import type { CreatedShare, EventShareViewState } from './event_share_view.ts';
import { SharedItemRow } from './shared_item_row.tsx';

const hints = {
  everybody: '把链接发给好友，用浏览器打开就能查看这些日程。',
  this_network: '只有和这台设备在同一网络中的人能打开这个链接。',
  this_computer: '这个链接只能在这台电脑上打开，好友打不开。',
};

interface CreatedShareViewProps {
  readonly view: EventShareViewState;
  readonly share: CreatedShare;
}

export function CreatedShareView({ view, share: { title, items, validityDays } }: CreatedShareViewProps) {
  const { link, isLinkFinal, code, isCodeMissing, isCenterOpening } = view;
  const validity = validityDays > 0 ? `有效期 ${validityDays} 天` : '长期有效';
  return (
    <div className={styles.content}>
      <section className={styles.share}>
        <h2>{title}</h2>
        <p>
          {items.length} 个日程 · {validity}
        </p>
        {link && isLinkFinal ? (
          <>
            {code && <img src={code} alt="分享页的二维码" className={styles.code} />}
            {isCodeMissing && <p role="alert">二维码没有生成，可以直接发送链接</p>}
            <p className={link.reach === 'everybody' ? '' : styles.limited}>{hints[link.reach]}</p>
          </>
        ) : (
          <CircularProgress size={28} aria-label="正在生成链接" />
        )}
        <div className={styles.buttons}>
          <Button variant="outlined" loading={isCenterOpening} onClick={() => view.openShareCenter()}>
            分享管理
          </Button>
          <Button variant="contained" startIcon={<ContentCopyRounded />} onClick={() => view.copyShareLink()}>
            复制链接
          </Button>
        </div>
      </section>
      <SettingsGroup title="已分享的日程">
        {items.map(shared => (
          <SharedItemRow key={shared.item.id} shared={shared} options={view.options} />
        ))}
      </SettingsGroup>
    </div>
  );
}
