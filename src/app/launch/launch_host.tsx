/*
 * Connects the home page with the links and files that reach the device. While mounted, it offers
 * a router to the rest of the app and runs two loops that take what has arrived and pass it to
 * that router. It draws nothing.
 */
import { useContext, useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { launchTargetsKey } from '../../app_state/launch_targets.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AppRouter } from '../router/app_router.tsx';
import type { HomePageState } from '../shell/home_page.ts';
import { captureLaunchAttribution } from '../usage/launch_attribution.ts';
import { openLaunches } from './open_launches.ts';

/** Opens calendar files, and what links name, from inside the app and from outside. The home page has one of it. */
export function LaunchHost({ home }: { readonly home: HomePageState }) {
  const services = useContext(ServicesContext);
  useEffect(() => {
    const router = new AppRouter(services, home);
    const targets = services.get(launchTargetsKey);
    targets.value = router;
    const { launches } = services.get(deviceKey);
    // Each call has a queue of its own, so a file need not wait for a link.
    const ends = [
      openLaunches(
        launches.arrivals,
        () => launches.takeLink(),
        link => {
          home.mayShowTips = false;
          captureLaunchAttribution(services, link).catch(error => console.error('[LaunchHost]', error));
          return router.handleWidgetOpenUrl(link);
        },
      ),
      openLaunches(
        launches.arrivals,
        () => launches.takeFile(),
        async file => {
          home.mayShowTips = false;
          // Handed to openFile and called again once that ends, also after a failure, so one file
          // may be settled twice.
          const settle = () => launches.settleFile().catch(error => console.error('[LaunchHost]', error));
          await router.openFile(file, settle).finally(settle);
        },
      ),
    ];
    // What arrives after this stays on the device until the next host takes it.
    return () => {
      targets.value = null;
      for (const end of ends) end();
    };
  }, [services, home]);
  return null;
}
