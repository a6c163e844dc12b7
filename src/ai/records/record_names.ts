/**
 * Finds the tracker for a new record: people and the service name it in many ways. Without one, the name is that of a
 * new tracker.
 */
export function matchKnownRecordName(name: string, known: readonly string[]): string {
  const own = formOf(name);
  if (own === '') return name.trim();
  const isPart = (form: string) => form !== '' && (form.includes(own) || own.includes(form));
  const found = sameRecordName(name, known) ?? known.find(other => isPart(formOf(other)));
  return found ?? name.trim();
}

/** Finds the tracker whose name differs at most by blanks, marks and capital letters. */
export function sameRecordName(name: string, known: readonly string[]): string | undefined {
  const own = formOf(name);
  return own === '' ? undefined : known.find(other => formOf(other) === own);
}

function formOf(name: string): string {
  return name.toLowerCase().replace(/[\s，,。.:：;；!！?？、/\\_-]/g, '');
}
