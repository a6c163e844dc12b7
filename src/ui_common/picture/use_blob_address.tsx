import { useEffect, useState } from 'react';
import type { PickedFile } from '../../platform/files.ts';

/** The address by which the page shows or plays a file that lies in memory alone. Undefined for a moment. */
export function useBlobAddress({ type, bytes }: Pick<PickedFile, 'type' | 'bytes'>): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const made = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type }));
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [type, bytes]);
  return address;
}
