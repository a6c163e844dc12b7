import { type CSSProperties, Fragment } from 'react';

/**
 * The dot between two parts. It is painted into a blank, since browsers leave out the blank where a line ends. It
 * brings its look along, for pictures that have no other styles.
 */
const dot: CSSProperties = {
  wordSpacing: '0.5em',
  background: 'radial-gradient(circle, currentColor 0.08em, transparent 0.12em)',
};

/** Shows a text such as "王老师 · 教学楼 A201", of which no line begins or ends with a dot. */
export function DottedText({ text }: { readonly text: string }) {
  return text.split(' · ').map((part, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing but their order.
    <Fragment key={at}>
      {at > 0 && <span style={dot}> </span>}
      {part}
    </Fragment>
  ));
}
