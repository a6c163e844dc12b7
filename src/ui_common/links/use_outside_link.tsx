import { type MouseEvent, useContext } from 'react';
import { ServicesContext } from '../state/services_context.tsx';
import { openOutside } from './open_outside.ts';

/** The click handler of links that lead out of the app: they open in the user's own browser. */
export function useOutsideLink(): (event: MouseEvent<HTMLAnchorElement>) => void {
  const services = useContext(ServicesContext);
  return event => {
    event.preventDefault();
    void openOutside(services, event.currentTarget.href);
  };
}
