export function CalendarSettingsSection() {
  return null;
}
