/** Thrown for a file that cannot be read. The message is for the user. */
export class CsvImportError extends Error {
  override readonly name = 'CsvImportError';
}
