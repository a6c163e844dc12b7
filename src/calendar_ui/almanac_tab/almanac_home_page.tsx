import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext } from 'react';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { useBothPanes } from '../../ui_common/layout/two_pane_layout.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './almanac_home_page.module.css';
import { AlmanacHomePageState } from './almanac_home_page.ts';
import { AlmanacTopBar } from './almanac_top_bar.tsx';
import { MonthBesideCards } from './month_beside_cards.tsx';
import { MonthOverCards } from './month_over_cards.tsx';

/** Where month and cards stand beside each other. In a smaller window, as with a zoomed page, neither could be read. */
const besideEachOther = '(width >= 900px) or ((orientation: landscape) and (width >= 560px))';

/** 月历: the month, and what the almanac and the user's calendars say of its chosen day. */
export function AlmanacHomePage() {
  const services = useContext(ServicesContext);
  const page = useViewState(AlmanacHomePageState, { services });
  useEndOnBack(usePhoneLayout() && page.isArranging, () => page.setArranging(false));
  useBothPanes('always');
  const hinge = useHingeSplit();
  const isWide = useMediaQuery(besideEachOther, { noSsr: true });
  return (
    <div className={styles.page}>
      <AlmanacTopBar page={page} />
      {hinge || isWide ? <MonthBesideCards page={page} hinge={hinge} /> : <MonthOverCards page={page} />}
    </div>
  );
}
