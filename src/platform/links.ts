export interface Links {
  /** Opens an address outside the app. False when its scheme is not one that is known to be harmless. */
  open(address: string): Promise<boolean>;
}

const harmlessSchemes = ['http:', 'https:', 'mailto:', 'tel:'];

/**
 * The address in its normal form, which no program takes for an option; null when its scheme is not known to be
 * harmless.
 */
export function harmlessAddress(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, href } = new URL(address);
  return harmlessSchemes.includes(protocol) ? href : null;
}
