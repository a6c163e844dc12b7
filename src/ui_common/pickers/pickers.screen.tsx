/*
 * Describes a gallery screen for the pickers: the first view renders the samples alone, the others
 * pass their own label as `opened`.
 */
import type { RegisteredScreen } from '../gallery/registered_screen.ts';
import { PickerSamples } from './picker_samples.tsx';

export const screen: RegisteredScreen = {
  title: '选择器',
  views: {
    选择器: () => <PickerSamples />,
    日期: () => <PickerSamples opened="日期" />,
    公历与农历: () => <PickerSamples opened="公历与农历" />,
    月和日: () => <PickerSamples opened="月和日" />,
    时间: () => <PickerSamples opened="时间" />,
    时和分: () => <PickerSamples opened="时和分" />,
    时区: () => <PickerSamples opened="时区" />,
  },
};
