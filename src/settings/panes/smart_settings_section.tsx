export function SmartSettingsSection() {
  return null;
}
