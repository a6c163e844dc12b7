import { useEffect } from 'react';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import type { AssistantAbilities } from '../../platform/assistant.ts';
import { useService } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';

/**
 * What the assistant can do here and now; null where nothing may lead to it. Finding out does not load the assistant.
 */
export function useAssistantAbilities(): AssistantAbilities | null {
  const assistant = useService(assistantEntryKey);
  useEffect(() => void assistant.lookForAbilities(), [assistant]);
  const isOffered = useNotifier(assistant.isOffered);
  const abilities = useNotifier(assistant.abilities);
  return isOffered ? abilities : null;
}
