import CloseRounded from '@mui/icons-material/CloseRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import InputAdornment from '@mui/material/InputAdornment';
import TextField from '@mui/material/TextField';
import { type InputHTMLAttributes, useRef, useState } from 'react';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';

interface SearchFieldProps {
  /** The text that is shown while the field is empty, and read out. */
  readonly hint: string;
  readonly value: string;
  /**
   * Called when the text changes, but not for what an input method is still composing: hardly anything has its letters.
   */
  readonly onChange: (value: string) => void;
  readonly clearTooltip?: string;
  readonly autoFocus?: boolean | undefined;
  /** Properties of the input itself, such as its keys. */
  readonly inputProps?: InputHTMLAttributes<HTMLInputElement>;
}

/** A field that narrows the list below it while the user types. */
export function SearchField(props: SearchFieldProps) {
  const { hint, value, onChange, clearTooltip = '清除搜索', autoFocus = false, inputProps } = props;
  const input = useRef<HTMLInputElement>(null);
  const [composed, setComposed] = useState<string | null>(null);
  const shown = composed ?? value;

  function change(text: string, isComposing: boolean): void {
    setComposed(isComposing ? text : null);
    if (!isComposing) onChange(text);
  }

  function clear(): void {
    change('', false);
    input.current?.focus();
  }

  return (
    <TextField
      fullWidth
      inputRef={input}
      autoFocus={autoFocus}
      placeholder={hint}
      value={shown}
      onChange={({ target, nativeEvent }) =>
        change(target.value, 'isComposing' in nativeEvent && nativeEvent.isComposing === true)
      }
      onCompositionEnd={() => change(input.current?.value ?? '', false)}
      slotProps={{
        htmlInput: { 'aria-label': hint, autoComplete: 'off', enterKeyHint: 'search', ...inputProps },
        input: {
          startAdornment: (
            <InputAdornment position="start">
              <SearchRounded fontSize="small" />
            </InputAdornment>
          ),
          endAdornment: shown !== '' && (
            <InputAdornment position="end">
              <CvAppBarActionButton
                icon={<CloseRounded />}
                tooltip={clearTooltip}
                density="dense"
                iconSize={18}
                edge="end"
                onClick={clear}
              />
            </InputAdornment>
          ),
        },
      }}
    />
  );
}
