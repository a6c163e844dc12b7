/*
 * Registers the picker for the gallery, opened without a first day, so its note speaks of the next
 * cycle.
 */
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { showCommonReminderPicker } from './show_common_reminder_picker.tsx';

export const screen: RegisteredScreen = {
  title: '常用提醒',
  views: { 全部: () => <OpenedSample open={presenter => showCommonReminderPicker(presenter)} /> },
};
