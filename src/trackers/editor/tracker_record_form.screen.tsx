/*
 * Registers gallery views of the record form and two of its dialogs. The first two views open the
 * form through showRecordForm with services from context, while the others draw their component in
 * a plain frame, with callbacks that do nothing.
 */
import { useContext } from 'react';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { TrackerAppearanceDialog } from '../look/tracker_appearance_dialog.tsx';
import { showRecordForm } from './show_record_form.tsx';
import { RecordTemplatePicker } from './template_picker.tsx';
import type { TrackerRecordInput } from './tracker_record_form.ts';

function Opened(input: TrackerRecordInput) {
  // Read while rendering, because a hook cannot be called later inside the open callback.
  const services = useContext(ServicesContext);
  return <OpenedSample open={() => showRecordForm(services, input)} />;
}

const running = { iconCodePoint: 0xe1dc, colorValue: 0xffff9800 };
const dialog = { maxWidth: 560, padding: 16, background: 'var(--cv-overlay)' };

export const screen: RegisteredScreen = {
  title: '追踪记录',
  views: {
    新建: () => <Opened />,
    长名称: () => (
      <Opened
        {...running}
        name="每天早上沿着滨江绿道慢跑，从家到第三座桥再回来"
        value="12.5"
        unit="公里"
        type="户外跑"
        desc="路线见 https://example.com/route"
      />
    ),
    选项目: () => (
      <main style={dialog}>
        <RecordTemplatePicker close={() => {}} />
      </main>
    ),
    // The later maxWidth wins over the spread one, so this frame is 348 wide instead of 560.
    外观: () => (
      <main style={{ ...dialog, maxWidth: 348 }}>
        <TrackerAppearanceDialog look={running} onSave={async () => {}} onClose={() => {}} />
      </main>
    ),
  },
};
