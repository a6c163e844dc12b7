/*
 * Opens a form sheet in which the user picks the rows to import, and returns the choice as a
 * promise. The sheet draws the component, which leaves the choice to BirthdayImportPreviewState
 * and only passes on presses. The state's confirm closes the sheet with rows, while the close
 * button and 取消 close it with null, so the caller can tell a choice from a retreat.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { LabeledRow } from '../../ui_common/rows/labeled_row.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import {
  type BirthdayCsvParseResult,
  type BirthdayCsvRow,
  birthdayCalendarWord,
  formatBirthdayCsvDate,
} from './birthday_csv.ts';
import styles from './birthday_import_preview.module.css';
import { BirthdayImportPreviewState } from './birthday_import_preview.ts';

/**
 * Serves the sheet and the heading that the component draws itself. The sheet's own title is
 * hidden, so that it does not show twice.
 */
const title = '生日导入预览';

/** Lets the user choose among the rows of a file. Null when the user turns back. */
export function showBirthdayImportPreview(
  presenter: Presenter,
  read: BirthdayCsvParseResult,
): Promise<readonly BirthdayCsvRow[] | null> {
  // The type argument fixes what close may be called with, and so what the promise gives.
  return presenter.showAdaptiveFormSheet<readonly BirthdayCsvRow[]>(
    title,
    close => <BirthdayImportPreview read={read} close={close} />,
    { maxWidth: 560, isTitleHidden: true },
  );
}

/**
 * Has the same fields as the state's input, since the props are handed to the state as they are.
 */
interface BirthdayImportPreviewProps {
  readonly read: BirthdayCsvParseResult;
  readonly close: Close<readonly BirthdayCsvRow[]>;
}

/**
 * A file may bring thousands of rows, so they go through LazyRows with a fixed height of 60 each,
 * which has to fit the styles. The position in the file is the key, because equal rows may occur
 * and their text would not be unique. The import button is disabled while nothing is chosen.
 */
function BirthdayImportPreview(props: BirthdayImportPreviewProps) {
  const { close } = props;
  const state = useViewState(BirthdayImportPreviewState, props);
  return (
    <>
      <header className={styles.header}>
        <h2>{title}</h2>
        <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={() => close(null)} />
        <p>{state.summary}</p>
        <Button size="small" onClick={() => state.toggleAll()}>
          {state.isAllChosen ? '取消全选' : '全选'}
        </Button>
      </header>
      <LazyRows
        rows={state.entries}
        rowHeight={60}
        drawnAtOnce={16}
        className={styles.rows}
        draw={([index, row]) => (
          <li key={index}>
            <LabeledRow
              title={row.name}
              subtitle={`${birthdayCalendarWord(row)} ${formatBirthdayCsvDate(row)}${row.year === 0 ? ' · 无年份' : ''}`}
              disabled={false}
              controlFirst
              control={({ id, ...labels }) => (
                <Checkbox
                  id={id}
                  size="small"
                  checked={state.isChosen(row)}
                  onChange={() => state.toggle(row)}
                  slotProps={{ input: labels }}
                />
              )}
            />
          </li>
        )}
      />
      <footer className={styles.footer}>
        <Button onClick={() => close(null)}>取消</Button>
        <Button variant="contained" disabled={state.chosenCount === 0} onClick={() => state.confirm()}>
          导入所选（{state.chosenCount}）
        </Button>
      </footer>
    </>
  );
}
