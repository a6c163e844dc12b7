import { useContext, useEffect } from 'react';
import { launchTargetsKey } from '../../app_state/launch_targets.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AppRouter } from '../router/app_router.tsx';
import type { HomePageState } from '../shell/home_page.ts';
import { openLaunches } from './open_launches.ts';

/** Opens what links name, from inside the app and from outside. Stands once, on the home page. */
export function LaunchHost({ home }: { readonly home: HomePageState }) {
  const services = useContext(ServicesContext);
  useEffect(() => {
    const router = new AppRouter(services, home);
    const targets = services.get(launchTargetsKey);
    targets.value = router;
    const end = openLaunches(services, link => {
      home.hasFollowedLink = true;
      return router.handleWidgetOpenUrl(link);
    });
    return () => {
      targets.value = null;
      end();
    };
  }, [services, home]);
  return null;
}
