/*
 * Shows two tabs as one page. The header and the pages are given the same `tabs` list, so labels
 * and contents keep one order, and the same controller, through which they are joined.
 */
import { useState } from 'react';
import { WidgetGalleryList } from '../../home/widgets/gallery/widget_gallery_list.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { SlidingSegmentedTabs } from '../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { TabPages } from '../../ui_common/segments/tab_pages.tsx';
import { WidgetAppearanceTab } from './widget_appearance_tab.tsx';

const tabs = [
  { label: '添加小组件', content: <WidgetGalleryList /> },
  { label: '外观与设置', content: <WidgetAppearanceTab /> },
];

/** 桌面小组件 */
export function WidgetSettingsPage() {
  // The initializer runs once, so the controller lasts as long as the page; a plain `new` would
  // make another at each render.
  const [controller] = useState(() => new TabController());
  return (
    <>
      <PageHeader title={<SlidingSegmentedTabs label="桌面小组件" controller={controller} tabs={tabs} />} />
      <TabPages controller={controller} pages={tabs} />
    </>
  );
}
