/*
 * Tells whether speech can be offered, asking the device for a microphone once the assistant is
 * known to understand speech.
 */
import { useEffect, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { useService } from '../state/services_context.tsx';
import { useAssistantAbilities } from './use_assistant_abilities.tsx';

/** Whether there is a microphone, and somebody who understands what it hears. */
export function useSpeech(): boolean {
  const isUnderstood = useAssistantAbilities()?.speech ?? false;
  const { microphone } = useService(deviceKey);
  const [isThere, setIsThere] = useState(false);
  useEffect(() => {
    if (isUnderstood) void microphone.isThere().then(setIsThere);
  }, [isUnderstood, microphone]);
  // isThere keeps its last answer when isUnderstood turns false, so both are needed here.
  return isUnderstood && isThere;
}
