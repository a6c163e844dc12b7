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

/** Its script is part of the one that starts it, which the page has checked. */
declare module '*?worker&inline' {
  const ScriptWorker: new () => Worker;
  export default ScriptWorker;
}

/** Settings of the build, from the environment of `npm start`. */
interface ImportMetaEnv {
  readonly VITE_DEMO_EMAIL?: string;
  readonly VITE_DEMO_PASSWORD?: string;
}

interface ImportMeta {
  readonly env: ImportMetaEnv;
}
