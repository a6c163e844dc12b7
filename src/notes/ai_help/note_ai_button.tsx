/*
 * Lets the user choose a skill of the assistant and runs it on the open note. The abilities decide
 * whether the button is there at all and which skills it offers. While a skill runs the button is
 * disabled, so that a second can't be started from it.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import Fab from '@mui/material/Fab';
import { type MouseEvent, useContext, useState } from 'react';
import { chooseSkill } from '../../ui_common/assistant/choose_skill.tsx';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { NoteEditorState } from '../editor/note_editor.ts';
import styles from './note_ai_button.module.css';
import { rewritingSkills, todoSkill } from './note_skills.tsx';

/** Offers the assistant's help in a button that floats over the text. */
export function NoteAiButton({ editor }: { readonly editor: NoteEditorState }) {
  const services = useContext(ServicesContext);
  const abilities = useAssistantAbilities();
  const [isBusy, setIsBusy] = useState(false);
  // Stands after the hooks, which must run in the same order in every render.
  if (!abilities) return null;

  async function help({ currentTarget }: MouseEvent<HTMLElement>) {
    // Without a model, the to-do skill is the one choice left.
    const skills = [...(abilities?.model ? rewritingSkills : []), todoSkill];
    const skill = await chooseSkill(services, skills, currentTarget);
    // Nothing was chosen, and the button has not been disabled yet.
    if (!skill) return;
    setIsBusy(true);
    try {
      // Loaded when first needed. Inside the `try`, so that the button is enabled again even if
      // loading fails.
      const { runNoteSkill } = await import('./run_note_skill.tsx');
      await runNoteSkill(services, editor, skill);
    } finally {
      setIsBusy(false);
    }
  }

  return (
    <Fab
      variant="extended"
      size="small"
      className={styles.button ?? ''}
      disabled={isBusy}
      onClick={event => void help(event)}
    >
      <AutoAwesomeRounded />
      Corvi助手
    </Fab>
  );
}
