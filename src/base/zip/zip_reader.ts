import { Inflate } from 'fflate';
import { nextTurn } from '../async/in_turns.ts';
import { FormatError } from '../text/format_error.ts';
import { crc32 } from './crc32.ts';

interface ZipMember {
  readonly isPacked: boolean;
  readonly checksum: number;
  readonly packedSize: number;
  readonly size: number;
  /** Where the packed bytes begin, behind a header of their own. */
  readonly start: number;
}

/** The most that is unpacked altogether: a file of some kilobytes may hold gigabytes. */
const mostBytes = 100 * 1024 * 1024;
/** Packed bytes that are unpacked without a pause; they may become a thousand times as long. */
const packedBytesPerTurn = 4 * 1024;

/**
 * Reads members of a ZIP file. Only those that are asked for are unpacked. Throws a `FormatError` for a damaged file.
 */
export class ZipReader {
  private readonly members: ReadonlyMap<string, ZipMember>;
  private unpackedBytes = 0;

  constructor(private readonly bytes: Uint8Array) {
    this.members = membersOf(bytes);
  }

  /** The unpacked bytes of a member; null when there is none of this name. The window can draw in between. */
  async read(name: string): Promise<Uint8Array | null> {
    const member = this.members.get(name);
    if (!member) return null;
    const { isPacked, checksum, packedSize, size, start } = member;
    this.unpackedBytes += size;
    if (this.unpackedBytes > mostBytes) throw new FormatError('文件过大');

    const content = new Uint8Array(size);
    let end = 0;
    let sum = 0;
    const add = (piece: Uint8Array) => {
      // The size that the file states may be wrong.
      if (end + piece.length > size) throw damaged();
      content.set(piece, end);
      end += piece.length;
      sum = crc32(piece, sum);
    };
    const stream = new Inflate(add);
    for (let at = 0; at < packedSize; at += packedBytesPerTurn) {
      if (at > 0) await nextTurn();
      const next = Math.min(packedSize, at + packedBytesPerTurn);
      const packed = this.bytes.subarray(start + at, start + next);
      if (isPacked) stream.push(packed, next === packedSize);
      else add(packed);
    }
    if (end !== size || sum !== checksum) throw damaged();
    return content;
  }
}

const endLength = 22;

/** Finds the members in the directory at the end of the file. */
function membersOf(bytes: Uint8Array): ReadonlyMap<string, ZipMember> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const members = new Map<string, ZipMember>();
  try {
    let end = bytes.length - endLength;
    while (view.getUint32(end, true) !== 0x06054b50) end--;
    let at = view.getUint32(end + 16, true);
    for (let count = view.getUint16(end + 10, true); count > 0; count--) {
      const nameEnd = at + 46 + view.getUint16(at + 28, true);
      const header = view.getUint32(at + 42, true);
      members.set(new TextDecoder().decode(bytes.subarray(at + 46, nameEnd)), {
        isPacked: view.getUint16(at + 10, true) !== 0,
        checksum: view.getUint32(at + 16, true),
        packedSize: view.getUint32(at + 20, true),
        size: view.getUint32(at + 24, true),
        start: header + 30 + view.getUint16(header + 26, true) + view.getUint16(header + 28, true),
      });
      at = nameEnd + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
    }
  } catch (error) {
    // A place outside the file.
    throw error instanceof RangeError ? new FormatError('文件不完整') : error;
  }
  return members;
}

function damaged(): FormatError {
  return new FormatError('内容已损坏');
}
