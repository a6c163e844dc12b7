// Built-in data is read like any other data: unknown until a reader has checked it.
declare module '*.json' {
  const data: unknown;
  export default data;
}

declare module '*?url' {
  const address: string;
  export default address;
}

declare module '*?raw' {
  const text: string;
  export default text;
}
