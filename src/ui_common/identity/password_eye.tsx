/*
 * Keeps whether a password is hidden, and gives the field's type together with the button that
 * switches it. The caller must put both on the same field.
 */
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import InputAdornment from '@mui/material/InputAdornment';
import { type ReactNode, useState } from 'react';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';

/** The type of a password's field, and the button at its end that shows what was typed. */
export function usePasswordEye(): { readonly type: 'text' | 'password'; readonly endAdornment: ReactNode } {
  // Hidden at first, and again whenever the component using it is mounted anew.
  const [isHidden, setHidden] = useState(true);
  // The icon shows the present state, the tooltip what a press will do.
  const endAdornment = (
    <InputAdornment position="end">
      <CvAppBarActionButton
        icon={isHidden ? <VisibilityOffOutlined /> : <VisibilityOutlined />}
        tooltip={isHidden ? '显示密码' : '隐藏密码'}
        onClick={() => setHidden(!isHidden)}
      />
    </InputAdornment>
  );
  return { type: isHidden ? 'password' : 'text', endAdornment };
}
