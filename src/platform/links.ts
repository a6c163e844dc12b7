export interface Links {
  /** Opens an address outside the app. False when its scheme is not one that is known to be harmless. */
  open(address: string): Promise<boolean>;
}

const harmlessSchemes = ['http:', 'https:', 'mailto:', 'tel:'];

/** The address in its normal form, in which nothing can be taken for an option; null when its scheme is not known. */
export function harmlessAddress(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, href } = new URL(address);
  return harmlessSchemes.includes(protocol) ? href : null;
}
