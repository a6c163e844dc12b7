export interface Links {
  /** Opens an address outside the app. False when its scheme is not one that is known to be harmless. */
  open(address: string): Promise<boolean>;
}
