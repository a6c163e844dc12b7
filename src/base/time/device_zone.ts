import { utcRules, type ZoneRules } from './zone_rules.ts';

let current = utcRules;

/** The zone of the device, in which readings without a zone are turned into instants. The start sets it. */
export function deviceTimeZone(): ZoneRules {
  return current;
}

export function setDeviceTimeZone(rules: ZoneRules): void {
  current = rules;
}
