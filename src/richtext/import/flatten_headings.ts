const sizes = new Map([
  ['h1', 22],
  ['h2', 19],
  ['h3', 17],
  ['h4', 16],
  ['h5', 15],
  ['h6', 14],
]);

/** Turns headings from elsewhere into bold paragraphs, so that they do not outdo those of the note. */
export function flattenHtmlHeadings(html: string): string {
  return [...sizes].reduce((flattened, [tag, size]) => flattenLevel(flattened, tag, size), html);
}

/** Looks for each end tag once: one pattern for both tags would take hours where many end tags are missing. */
function flattenLevel(html: string, tag: string, size: number): string {
  const startTag = new RegExp(`<${tag}(\\s[^<>]*)?>`, 'gi');
  const endTag = new RegExp(`</${tag}>`, 'gi');
  const parts: string[] = [];
  let done = 0;
  for (let start = startTag.exec(html); start !== null; start = startTag.exec(html)) {
    endTag.lastIndex = startTag.lastIndex;
    const end = endTag.exec(html);
    if (end === null) break;
    const content = html.slice(startTag.lastIndex, end.index).replace(/<\/?(?:strong|b)>/gi, '');
    if (content === '') continue;
    const sized = size < 15 ? content : `<span style="font-size:${size}px">${content}</span>`;
    parts.push(html.slice(done, start.index), `<p${start[1] ?? ''}><strong>${sized}</strong></p>`);
    done = endTag.lastIndex;
    startTag.lastIndex = done;
  }
  return parts.join('') + html.slice(done);
}
