/** The device's own check of who is using it, by fingerprint, face or passcode. */
export interface DeviceAuthenticator {
  /** Whether the user has set up any of these. */
  isDeviceSupported(): Promise<boolean>;
  /** Asks each time, and says why where the device shows that. Fails when it could not ask. */
  authenticate(reason: string): Promise<boolean>;
}
