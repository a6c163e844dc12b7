import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { useService } from '../state/services_context.tsx';
import { loadingOverlayKey } from './loading_overlay.ts';
import styles from './loading_samples.module.css';

interface LoadingSamplesProps {
  /** Shown from the start, without an end. */
  readonly progress?: number;
}

export function LoadingSamples({ progress }: LoadingSamplesProps) {
  const loading = useService(loadingOverlayKey);
  const { clock } = useService(deviceKey);
  const pause = () => new Promise<void>(resolve => clock.after(400, resolve));

  useEffect(() => {
    if (progress === undefined) return;
    void loading.showWhile('正在导入 128 条日程...', report => {
      if (progress > 0) report(`正在读取系统日历... ${progress * 100}%`, progress);
      return new Promise(() => {});
    });
  }, [loading, progress]);

  return (
    <main className={styles.page}>
      <Typography variant="h1">等待</Typography>
      <Button variant="outlined" onClick={() => loading.showWhile('处理中...', pause)}>
        处理
      </Button>
      <Button
        variant="outlined"
        onClick={() =>
          loading.showWhile('正在导入系统日历 0%', async report => {
            for (let percent = 20; percent <= 100; percent += 20) {
              await pause();
              report(`正在导入系统日历 ${percent}%`, percent / 100);
            }
          })
        }
      >
        导入
      </Button>
    </main>
  );
}
