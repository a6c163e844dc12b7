export function TrackerListSettingsSection() {
  return null;
}
