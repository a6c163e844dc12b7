/*
 * Shows a sheet that describes the accepted CSV layout and resolves to whether the user wants to
 * pick a file. The column names and limits in its text are written out by hand, so they have to be
 * changed together with the parser's headings and the limits checked during the import.
 */
import Button from '@mui/material/Button';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import styles from './import_introduction.module.css';

/** Explains what a file has to look like. True when the user goes on to choose one. */
export async function showImportIntroduction(presenter: Presenter): Promise<boolean> {
  const answer = await presenter.showAdaptiveFormSheet<true>(
    '导入追踪 CSV',
    close => <ImportIntroduction close={close} />,
    { maxWidth: 420 },
  );
  // The cancel button closes with null. Comparing with true makes that, and anything else but a
  // clear yes, a plain false.
  return answer === true;
}

function ImportIntroduction({ close }: { readonly close: Close<true> }) {
  return (
    <>
      <div className={styles.text}>
        <p>可直接使用Corvel日历导出的 CSV，也可按下面的列名制作逗号分隔的 CSV。</p>
        <p>首行必填「记录」（name）和「日期」（date）。日期支持 YYYY-MM-DD 或 YYYY/M/D。</p>
        <p>
          可选列为「时间」（time）、「数值」（value）、「单位」（unit）、「描述」（desc）和「类型」（type）。时间填写
          HH:mm。
        </p>
        <pre>{'记录,日期,时间,数值,单位\n体重,2026-01-15,07:30,65,kg'}</pre>
        <p>支持 UTF-8、GBK 和带 BOM 的 UTF-16。单次最多 2000 条，文件不超过 10 MB。</p>
      </div>
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button variant="contained" onClick={() => close(true)}>
          选择 CSV 文件
        </Button>
      </DialogButtons>
    </>
  );
}
