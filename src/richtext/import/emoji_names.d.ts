/**
 * Declares the data module's default export as a read-only string map.
 */
declare module 'markdown-it-emoji/lib/data/full.mjs' {
  const emojis: Readonly<Record<string, string>>;
  export default emojis;
}
