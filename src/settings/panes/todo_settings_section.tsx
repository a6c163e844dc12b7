export function TodoSettingsSection() {
  return null;
}
