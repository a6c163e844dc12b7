/** Thrown when a store does not take a change. The message tells the user why. */
export class RefusedChangeError extends Error {}
