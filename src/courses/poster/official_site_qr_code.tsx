import { encode } from 'uqr';

/** A code that leads a phone to the site of the product. An address that is too long leaves the place empty. */
export function OfficialSiteQrCode({ address }: { readonly address: string }) {
  const { size, path } = drawCode(address);
  return (
    <svg role="img" aria-label="Corvel日历官网二维码" viewBox={`0 0 ${size} ${size}`} className="code">
      <path d={path} />
    </svg>
  );
}

function drawCode(address: string) {
  try {
    const { size, data } = encode(address, { ecc: 'L', boostEcc: false, border: 0, maxVersion: 39 });
    const squares = data.flatMap((row, y) =>
      row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])),
    );
    return { size, path: squares.join('') };
  } catch {
    return { size: 1, path: '' };
  }
}
