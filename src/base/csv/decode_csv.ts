import { CsvImportError } from './csv_import_error.ts';

/** The text of a file as spreadsheets save it: in UTF-8, UTF-16 or, by Chinese ones, in GBK. */
export function decodeCsvBytes(bytes: Uint8Array): string {
  const [first, second, third] = bytes;
  const isLittleEndian = first === 0xff && second === 0xfe;
  if (isLittleEndian || (first === 0xfe && second === 0xff)) {
    if (bytes.length % 2 !== 0) throw new CsvImportError('UTF-16 文件字节数不完整。');
    return (
      decode(bytes.subarray(2), isLittleEndian ? 'utf-16le' : 'utf-16be') ?? fail('UTF-16 文件包含无效字符。')
    );
  }
  const text = decodeUtf8(bytes);
  if (text !== null) return text;
  if (first === 0xef && second === 0xbb && third === 0xbf) {
    return fail('UTF-8 文件包含无效字符，请检查文件编码。');
  }
  return decodeGbk(bytes) ?? fail('文件编码不受支持，请保存为 UTF-8、UTF-16 或 GBK CSV。');
}

/** Null when these are no bytes of UTF-8. */
export function decodeUtf8(bytes: Uint8Array): string | null {
  return decode(bytes, 'utf-8');
}

/** Null when these are no bytes of GBK. */
export function decodeGbk(bytes: Uint8Array): string | null {
  return decode(bytes, 'gbk');
}

/** Null when these are no bytes of this encoding. */
function decode(bytes: Uint8Array, encoding: string): string | null {
  try {
    return new TextDecoder(encoding, { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch (error) {
    if (error instanceof TypeError) return null;
    throw error;
  }
}

function fail(message: string): never {
  throw new CsvImportError(message);
}
