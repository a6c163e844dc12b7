/** What the pages of the app may load, whoever hands them out. That also says which scripts they run. */
export const pagePolicy = [
  "default-src 'self'",
  "img-src 'self' data: blob:",
  "media-src 'self' data: blob:",
  "font-src 'self' data:",
  // Material UI writes its styles into the page.
  "style-src 'self' 'unsafe-inline'",
  // What a worker works with is part of a script that was checked: it comes as a blob.
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');
