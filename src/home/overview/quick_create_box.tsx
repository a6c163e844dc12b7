/*
 * Draws a form with a text field, a choice of kind and a button for the editor. The state lives in
 * `QuickCreateState`: a change in the field goes to `write`, which also keeps it as a draft, and
 * comes back as `value`. Sending the form creates nothing by itself but opens the editor with the
 * words.
 */
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import Button from '@mui/material/Button';
import InputBase from '@mui/material/InputBase';
import { useContext } from 'react';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { QuickCreateState } from './quick_create.ts';
import styles from './quick_create_box.module.css';

/**
 * `as const` keeps the values as literal types, which `chooseKind` needs; plain strings would not
 * fit its parameter.
 */
const kinds = [
  { value: 'event', label: '日程' },
  { value: 'todo', label: '待办' },
] as const;

const hint = '记下一个安排，例如：明天下午三点开会';

/** The box for a plan in the user's own words, which go on in the form of a new item. */
export function QuickCreateBox() {
  const services = useContext(ServicesContext);
  const plan = useViewState(QuickCreateState, { services });
  return (
    <form
      className={styles.box}
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Not awaited, as `openEditor` itself ignores further calls while an editor is open.
        void plan.openEditor();
      }}
    >
      <InputBase
        className={styles.field}
        placeholder={hint}
        value={plan.sentence}
        onChange={event => plan.write(event.target.value)}
        inputProps={{ 'aria-label': '快速新建', autoComplete: 'off', enterKeyHint: 'done' }}
      />
      <div className={styles.buttons}>
        <SegmentedButtonGroup
          label="类型"
          value={plan.kind}
          options={kinds}
          onChange={kind => plan.chooseKind(kind)}
        />
        <Button type="submit" variant="contained" disableElevation endIcon={<ArrowUpwardRounded />}>
          打开编辑器
        </Button>
      </div>
    </form>
  );
}
