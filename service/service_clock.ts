export interface ServiceClock {
  /** Milliseconds since 1970 in UTC. */
  readonly instant: number;
}

export const systemClock: ServiceClock = {
  get instant() {
    return Date.now();
  },
};

export const minute = 60_000;
export const hour = 60 * minute;
export const day = 24 * hour;
