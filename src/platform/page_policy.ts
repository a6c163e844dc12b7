/**
 * The content security policy of the app's pages, whoever serves them. What serves them adds the scripts that they may
 * run.
 */
export const pagePolicy = [
  "default-src 'self'",
  "img-src 'self' data: blob:",
  "media-src 'self' data: blob:",
  "font-src 'self' data:",
  // Material UI writes its styles into the page.
  "style-src 'self' 'unsafe-inline'",
  // The script of a worker is part of a script that was checked, and is started from a blob.
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');
