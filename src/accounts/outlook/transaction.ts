// Each request to create an event carries a name, by which Outlook knows it when it comes again, and by which copies of the
// app know the event: it holds its uid.

const mark = 'cvcal:';

/**
 * The name for a new event with this uid. One that is made anew gets another name, since Outlook remembers the first
 * for a while.
 */
export function transactionOf(uid: string, isAnew: boolean): string {
  return `${mark}${uid}${isAnew ? `:${crypto.randomUUID().slice(-12)}` : ''}`;
}

/** The uid in a name. Null for what others have made. */
export function uidOfTransaction(transactionId: string): string | null {
  return transactionId.startsWith(mark)
    ? transactionId.slice(mark.length).replace(/:[0-9a-f]{12}$/, '')
    : null;
}
