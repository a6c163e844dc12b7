import { useService } from '../state/services_context.tsx';
import { useFetched } from '../state/use_fetched.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import { loadingOverlayKey } from './loading_overlay.ts';

export const fetchLoadingView = async () => (await import('./loading_view.tsx')).LoadingView;

/** Draws the loading overlay. Stands once, at the root of the app. */
export function LoadingOverlayHost() {
  const status = useNotifier(useService(loadingOverlayKey).status);
  const View = useFetched(fetchLoadingView, status !== null);
  return View && status && <View status={status} />;
}
