/*
 * Gathers the samples of the shared controls into one screen with a title and a set of named
 * views. Each view is a function that creates its element when called, so listing a view here
 * renders nothing yet. Several views reuse one sample component with other props.
 */
import { CardSamples } from './cards/card_samples.tsx';
import { ColorSamples } from './colors/color_samples.tsx';
import { DialogSamples } from './dialogs/dialog_samples.tsx';
import { DragSamples } from './drag/drag_samples.tsx';
import { LoadingSamples } from './feedback/loading_samples.tsx';
import type { RegisteredScreen } from './gallery/registered_screen.ts';
import { RowSamples } from './rows/row_samples.tsx';
import { SegmentSamples } from './segments/segment_samples.tsx';
import { SidePanelSamples } from './side_panel/side_panel_samples.tsx';
import { SplitSamples } from './split/split_samples.tsx';

export const screen: RegisteredScreen = {
  title: '控件',
  views: {
    对话框与菜单: () => <DialogSamples />,
    // The text in open has to match a name that DialogSamples accepts, and is the same as the
    // view's own key here.
    菜单: () => <DialogSamples open="菜单" />,
    选项菜单: () => <DialogSamples open="选项菜单" />,
    确认: () => <DialogSamples open="确认" />,
    删除确认: () => <DialogSamples open="删除确认" />,
    文字输入: () => <DialogSamples open="文字输入" />,
    表单: () => <DialogSamples open="表单" />,
    浮窗: () => <DialogSamples open="浮窗" />,
    对话框: () => <DialogSamples open="对话框" />,
    等待: () => <LoadingSamples />,
    // Zero is passed as a progress of its own, unlike the view above, which passes none.
    等待中: () => <LoadingSamples progress={0} />,
    等待进度: () => <LoadingSamples progress={0.4} />,
    卡片: () => <CardSamples />,
    颜色: () => <ColorSamples />,
    分栏: () => <SplitSamples />,
    侧栏: () => <SidePanelSamples />,
    拖动: () => <DragSamples />,
    行与按钮: () => <RowSamples />,
    分段与下拉: () => <SegmentSamples />,
  },
};
