/** The device's own check of who is using it, by fingerprint, face or passcode. */
export interface DeviceAuthenticator {
  /** Whether the user has set up one of these. */
  isDeviceSupported(): Promise<boolean>;
  /** Has the user prove who they are. Devices that can show the reason do so. Fails when the device could not ask. */
  authenticate(reason: string): Promise<boolean>;
}
