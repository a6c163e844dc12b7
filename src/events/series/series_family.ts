// What a series gives away, a day that is changed alone or its later part, is an item of its own. Its id tells where it
// comes from, so that what the user has said about a day still counts for it.

const ownPart = /~[0-9a-f]{12}$/;
const date = /__\d{4}-\d{2}-\d{2}$/;

/** For what leaves the series of this id, or takes the place of an event in another account. */
export function idFromSeries(seriesId: string): string {
  return `${familyOf(seriesId)}~${crypto.randomUUID().slice(-12)}`;
}

/** The same for a series, its days and all that has left it. */
export function familyOf(id: string): string {
  return id.replace(date, '').replace(ownPart, '');
}
