/*
 * Hands services down the React tree; without a provider, components share one default container.
 */
import { createContext, useContext } from 'react';
import { type ServiceKey, Services } from '../../app_state/services.ts';

export const ServicesContext = createContext(new Services());

export function useService<T>(key: ServiceKey<T>): T {
  return useContext(ServicesContext).get(key);
}
