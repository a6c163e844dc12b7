export function SoftwareSettingsSection() {
  return null;
}
