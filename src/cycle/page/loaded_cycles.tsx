/*
 * Stands between a page and its records. The state begins loading and listens to the manager, and
 * this draws an error with a retry button, the children or a spinner.
 */
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, useContext } from 'react';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './loaded_cycles.module.css';
import { LoadedCyclesState } from './loaded_cycles.ts';

/** Draws its children once the records are there; else it says why they are not. */
export function LoadedCycles({ children }: { readonly children: ReactNode }) {
  const services = useContext(ServicesContext);
  const state = useViewState(LoadedCyclesState, { services });
  const { loadError: text, cycles } = state;
  // Checked first, so an error hides the children too. `load` clears it before trying again, which
  // brings the spinner back while records are missing.
  if (text) {
    return (
      <EmptyState
        icon={ErrorOutlineRounded}
        text={text}
        action={{ label: '重试', run: () => state.load() }}
      />
    );
  }
  return cycles.isLoaded ? children : <CircularProgress className={styles.waiting} aria-label="正在读取" />;
}
