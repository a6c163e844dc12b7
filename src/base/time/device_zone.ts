import { utcRules, type ZoneRules } from './zone_rules.ts';

let current = utcRules;

/** The zone in which readings without a zone are turned into instants. Start-up hands it in. */
export function deviceTimeZone(): ZoneRules {
  return current;
}

export function setDeviceTimeZone(rules: ZoneRules): void {
  current = rules;
}
