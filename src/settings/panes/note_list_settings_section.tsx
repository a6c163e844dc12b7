export function NoteListSettingsSection() {
  return null;
}
