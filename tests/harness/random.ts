/** Random numbers from 0 to 1. They are the same for the same seed, so that what was found can be looked at. */
export function randomFrom(seed: number): () => number {
  let state = seed + 1;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
