import AddCircleOutlineRounded from '@mui/icons-material/AddCircleOutlineRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import ReplayRounded from '@mui/icons-material/ReplayRounded';
import type { CSSProperties } from 'react';
import type { Close, Presenter } from '../../../ui_common/dialogs/presenter.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { differentKinds, type ShiftKind } from '../plan/shift_kind.ts';
import styles from './show_shift_chooser.module.css';

interface ShiftChoices {
  /** The day in words. */
  readonly title: string;
  readonly planName?: string;
  readonly kinds: readonly ShiftKind[];
  /** Id of the kind that was chosen by hand. */
  readonly chosenId: number | null;
  /** A mark after the name of a kind that gives no shift. One in brackets is plain text, any other a tag. */
  readonly skipMark: string;
  /** The button that gives the day back to the cycle, where a kind was chosen by hand. */
  readonly resetLabel: string;
  /** Whether to offer 新建日程. */
  readonly canCreate?: boolean;
  readonly anchor?: Anchor | undefined;
}

/** The answer: a kind; 'cycle' to follow the cycle again; 'create' for an event on that day instead. */
type ShiftChoice = ShiftKind | 'cycle' | 'create';

/** Asks which shift a single day has. One press is the answer; null when the user turns back. */
export function showShiftChooser(
  presenter: Presenter,
  { title, anchor, ...choices }: ShiftChoices,
): Promise<ShiftChoice | null> {
  return presenter.showAdaptiveFormSheet<ShiftChoice>(
    title,
    close => <ShiftChooser {...choices} close={close} />,
    { maxWidth: 360, anchor },
  );
}

interface ShiftChooserProps extends Omit<ShiftChoices, 'title' | 'anchor'> {
  readonly close: Close<ShiftChoice>;
}

function ShiftChooser(props: ShiftChooserProps) {
  const { planName, kinds, chosenId, skipMark, resetLabel, canCreate = false, close } = props;
  return (
    <>
      {planName && <p className={styles.plan}>{planName}</p>}
      <ul className={styles.choices}>
        {differentKinds(kinds, chosenId).map(kind => (
          <li key={kind.id} style={{ '--shift': cssColor(kind.color) } as CSSProperties}>
            <button type="button" aria-pressed={kind.id === chosenId} onClick={() => close(kind)}>
              <span className={styles.dot} />
              <span className={styles.name}>
                {kind.name.trim() || '未命名班次'}
                {kind.skip && !skipMark.includes(kind.name) && (
                  <span className={skipMark.startsWith('（') ? styles.mark : styles.tag}>{skipMark}</span>
                )}
              </span>
              {kind.id === chosenId && <CheckRounded />}
            </button>
          </li>
        ))}
      </ul>
      {(chosenId !== null || canCreate) && (
        <ul className={`${styles.choices} ${styles.others}`}>
          {chosenId !== null && (
            <li>
              <button type="button" onClick={() => close('cycle')}>
                <ReplayRounded className={styles.reset} />
                {resetLabel}
              </button>
            </li>
          )}
          {canCreate && (
            <li>
              <button type="button" onClick={() => close('create')}>
                <AddCircleOutlineRounded />
                新建日程
              </button>
            </li>
          )}
        </ul>
      )}
    </>
  );
}
