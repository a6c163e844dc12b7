import Link from '@mui/material/Link';
import { createElement, memo, type ReactNode, useMemo } from 'react';
import { useOutsideLink } from '../links/use_outside_link.tsx';
import styles from './answer_markdown.module.css';
import { type MarkdownBlock, type MarkdownNode, readMarkdown, withClosedMarks } from './markdown_tree.ts';

interface AnswerMarkdownProps {
  readonly text: string;
  /** Whether more of the answer is still to come. */
  readonly isGrowing?: boolean;
  /** Whether the answer has a page of its own. */
  readonly isLarge?: boolean;
}

/** An answer of the assistant. Of one that grows, only its last block is drawn again. */
export function AnswerMarkdown({ text, isGrowing = false, isLarge = false }: AnswerMarkdownProps) {
  const blocks = useMemo(() => readMarkdown(isGrowing ? withClosedMarks(text) : text), [text, isGrowing]);
  return (
    <div className={`${styles.markdown} ${isLarge ? styles.large : ''}`}>
      {blocks.map((block, index) => (
        // Blocks are only added at the end.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above.
        <Block key={index} {...block} />
      ))}
    </div>
  );
}

const Block = memo(
  ({ node }: MarkdownBlock) => drawNode(node, 0),
  (last, next) => last.source === next.source,
);

function drawNode(node: MarkdownNode, key: number): ReactNode {
  if (typeof node === 'string') return node;
  const { tag, start, align } = node;
  const children = node.children.map(drawNode);
  switch (tag) {
    case 'a':
      return (
        <AnswerLink key={key} address={node.address ?? ''}>
          {children}
        </AnswerLink>
      );
    case 'table':
      // A table may be wider than the answer.
      return (
        <div key={key} className={styles.table}>
          <table>{children}</table>
        </div>
      );
    case 'br':
    case 'hr':
      return createElement(tag, { key });
    default:
      return createElement(tag, { key, start, style: align && { textAlign: align } }, ...children);
  }
}

interface AnswerLinkProps {
  readonly address: string;
  readonly children: ReactNode;
}

const harmless = ['http:', 'https:', 'mailto:'];

/** A link in an answer. One that leads anywhere else than out of the app is only a text. */
function AnswerLink({ address, children }: AnswerLinkProps) {
  const openLink = useOutsideLink();
  if (!URL.canParse(address) || !harmless.includes(new URL(address).protocol)) return <span>{children}</span>;
  return (
    <Link href={address} onClick={openLink}>
      {children}
    </Link>
  );
}
