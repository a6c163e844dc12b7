// Each request to create an event carries a name, by which Outlook knows it when it comes again, and by which whoever
// fetches the event knows whose it is before the answer has come.

/** Another one for an event that is made anew, since Outlook remembers the first for a while. */
export function transactionOf(recordId: string, isAnew: boolean): string {
  return isAnew ? `${recordId}:${crypto.randomUUID().slice(-12)}` : recordId;
}

export function recordIdOf(transactionId: string): string {
  return transactionId.split(':')[0] ?? '';
}
