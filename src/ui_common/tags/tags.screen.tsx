import type { RegisteredScreen } from '../gallery/registered_screen.ts';
import { TagSamples } from './tag_samples.tsx';

export const screen: RegisteredScreen = {
  title: '标签',
  views: {
    标签: () => <TagSamples />,
    多个标签: () => <TagSamples opened="多个标签" />,
    一个标签: () => <TagSamples opened="一个标签" />,
    标签管理: () => <TagSamples opened="标签管理" />,
  },
};
