/*
 * Draws the search row for a FindInNote, which holds the query, the matches and the place among
 * them; the component itself keeps no more than a ref to the input. Typing, Enter and the buttons
 * call methods of that object, and useNotifier reads the new values back for the next render.
 * Focus goes the same way: the object puts out a request, and an effect here carries it out.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import KeyboardArrowDownRounded from '@mui/icons-material/KeyboardArrowDownRounded';
import KeyboardArrowUpRounded from '@mui/icons-material/KeyboardArrowUpRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import InputBase from '@mui/material/InputBase';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { isEnter } from '../../../ui_common/keyboard/enter_key.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import styles from './find_bar.module.css';
import type { FindInNote } from './find_in_note.ts';

/** The search field of the open note, with buttons that lead from match to match. */
export function FindBar({ find }: { readonly find: FindInNote }) {
  const status = useNotifier(find, () => find.statusText);
  const query = useNotifier(find, () => find.query);
  const focusRequest = useNotifier(find, () => find.focusRequest);
  const field = useRef<HTMLInputElement>(null);
  // The effect compares requests by identity, and takeFocus makes a new object each time, so
  // asking twice in the same way focuses the field twice.
  useEffect(() => {
    if (!focusRequest) return;
    field.current?.focus();
    // Focusing a field that already has the focus fires no focus event, so onFocus would not
    // select the query when the search is opened again.
    if (focusRequest.selectsQuery) field.current?.select();
  }, [focusRequest]);
  const hasMatches = find.matches.length > 0;

  function step(event: KeyboardEvent): void {
    if (!isEnter(event)) return;
    event.preventDefault();
    find.step(event.shiftKey);
  }

  // While an input method composes, onChange only stores the letters, which the controlled input
  // needs to show them; the end of composition then searches for the stored query.
  return (
    <search className={styles.bar}>
      <InputBase
        inputRef={field}
        value={query}
        placeholder="查找当前便签内容"
        inputProps={{ 'aria-label': '查找当前便签内容' }}
        startAdornment={<SearchRounded className={styles.icon} />}
        className={styles.field}
        onChange={({ target, nativeEvent }) =>
          find.search(target.value, {
            isComposing: nativeEvent instanceof InputEvent && nativeEvent.isComposing,
          })
        }
        onCompositionEnd={() => find.search(find.query)}
        onKeyDown={step}
        onFocus={event => event.target.select()}
      />
      <span role="status" className={`${styles.status} ${query !== '' && !hasMatches ? styles.none : ''}`}>
        {status}
      </span>
      <CvAppBarActionButton
        icon={<KeyboardArrowUpRounded />}
        tooltip="上一项（Shift+Enter）"
        density="compact"
        {...(hasMatches && { onClick: () => find.step(true) })}
      />
      <CvAppBarActionButton
        icon={<KeyboardArrowDownRounded />}
        tooltip="下一项（Enter）"
        density="compact"
        {...(hasMatches && { onClick: () => find.step() })}
      />
      <CvAppBarActionButton
        icon={<CloseRounded />}
        tooltip="关闭文内查找（Esc）"
        density="compact"
        onClick={() => find.close()}
      />
    </search>
  );
}
