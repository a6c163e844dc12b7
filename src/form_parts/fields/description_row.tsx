/*
 * Draws a text row whose trailing slot holds a link button, worked out from the current value at
 * each drawing, so the button comes and goes as the text is typed.
 */
import NotesRounded from '@mui/icons-material/NotesRounded';
import OpenInNewRounded from '@mui/icons-material/OpenInNewRounded';
import IconButton from '@mui/material/IconButton';
import { findUrlSpansInText, normalizeLinkUrl } from '../../base/text/urls.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { useOutsideLink } from '../../ui_common/links/use_outside_link.tsx';
import styles from './description_row.module.css';
import { TextRow } from './text_row.tsx';

interface DescriptionRowProps {
  readonly value: string;
  readonly onChange: (text: string) => void;
  /**
   * Passed on through TextRow to the textarea. The link button does not depend on it and can still
   * be pressed.
   */
  readonly readOnly?: boolean;
  readonly placeholder?: string;
}

/** The row for a longer text, with a button that opens the first address in it. */
export function DescriptionRow({ placeholder = '描述', ...props }: DescriptionRowProps) {
  const openLink = useOutsideLink();
  // The first span is taken and later addresses are ignored. With no address `link` is undefined,
  // and the slot stays empty.
  const [link] = findUrlSpansInText(props.value);
  return (
    <TextRow
      {...props}
      icon={<NotesRounded />}
      placeholder={placeholder}
      trailing={
        link && (
          <Hint title="打开描述中的链接">
            <IconButton
              size="small"
              aria-label="打开描述中的链接"
              className={styles.link}
              href={normalizeLinkUrl(link.url)}
              onClick={openLink}
            >
              <OpenInNewRounded />
            </IconButton>
          </Hint>
        )
      }
    />
  );
}
