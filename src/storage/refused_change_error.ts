/** A change that a store does not take. The message tells the user why. */
export class RefusedChangeError extends Error {}
