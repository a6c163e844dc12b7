import { type ReactNode, useContext, useState } from 'react';
import { ServicesContext } from '../state/services_context.tsx';
import { OpenLayers } from './open_layers.ts';
import { Presenter, presenterKey } from './presenter.ts';
import { PresenterHost } from './presenter_host.tsx';

/** Lets samples open menus and dialogs as long as the frame of the app draws none. */
export function PresenterForSamples({ children }: { readonly children: ReactNode }) {
  const services = useContext(ServicesContext);
  const [isNeeded] = useState(() => {
    if (services.find(presenterKey)) return false;
    services.provide(presenterKey, new Presenter(new OpenLayers()));
    return true;
  });
  return (
    <>
      {children}
      {isNeeded && <PresenterHost />}
    </>
  );
}
