import type { DayLunarInfo } from '../../calendar_core/festivals/day_labels.ts';
import type { AlmanacBadge, AlmanacPanelSize } from './almanac_panel.ts';

export type AlmanacCardSize = Extract<AlmanacPanelSize, 'small' | 'medium' | 'large' | 'extraLarge'>;

/** What the user wants to see on the card. Stored values other than true and false count as missing. */
export function almanacCardOptions(options: Readonly<Record<string, unknown>>, size: AlmanacCardSize) {
  const option = (name: string, ifMissing = true) => {
    const value = options[name];
    return typeof value === 'boolean' ? value : ifMissing;
  };
  return {
    showActivities: option('activities'),
    showMetadata: option('metadata', size !== 'medium'),
    showHours: option('hours'),
    showGods: option('gods'),
    showDirections: option('directions'),
  };
}

/** The solar term and the festival of a day, unless both are the same, as 清明 and 清明节 are. */
export function almanacBadges({ solarTerm, holiday }: DayLunarInfo): readonly AlmanacBadge[] {
  const isSame = holiday === solarTerm || holiday === `${solarTerm}节`;
  return [
    ...(solarTerm ? [{ name: solarTerm, isSolarTerm: true }] : []),
    ...(holiday && !isSame ? [{ name: holiday, isSolarTerm: false }] : []),
  ];
}
