/*
 * Registers the sample views under one title; all but the first pass on their own name as the
 * opener to press, so both names must agree.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { CompactSamples, OpenSample } from './small_calendar_samples.tsx';

export const screen: RegisteredScreen = {
  title: '小月历',
  views: {
    小月历: () => <CompactSamples />,
    年月面板: () => <OpenSample name="年月面板" />,
    选择日期: () => <OpenSample name="选择日期" />,
    公历与农历: () => <OpenSample name="公历与农历" />,
    在字段旁: () => <OpenSample name="在字段旁" />,
    按习惯选择: () => <OpenSample name="按习惯选择" />,
    日期范围: () => <OpenSample name="日期范围" />,
  },
};
