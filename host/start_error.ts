/** Tells the user why there was no start. */
export class StartError extends Error {}
