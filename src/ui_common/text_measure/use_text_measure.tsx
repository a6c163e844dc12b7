import { useService } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import { type TextMeasure, textMeasureKey } from './text_measure.ts';

/** Gives the measure to views that are laid out by what their texts measure, and draws them again when that changes. */
export function useTextMeasure(): TextMeasure {
  const text = useService(textMeasureKey);
  useNotifier(text.revision);
  return text;
}
