/*
 * Registers gallery views of the special day form, one blank and the others filled in. Each view
 * names a kind and may bring a function that fills in a fresh form state. That function runs
 * before the dialog is asked for, so the form is drawn with its content already in place.
 */
import { useContext } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { specialDayDialog } from './show_special_day_editor.tsx';
import { SpecialDayFormState } from './special_day_form.ts';
import type { SpecialDayKind } from './special_day_kind.ts';

interface OpenedProps {
  readonly kind: SpecialDayKind;
  readonly prepare?: (form: SpecialDayFormState) => void;
}

function Opened({ kind, prepare }: OpenedProps) {
  const services = useContext(ServicesContext);
  const { today } = services.get(deviceKey).clock;
  // The day of the device clock goes in only when there is something to prepare. The plain
  // birthday view passes undefined and so shows a form without a given day.
  const form = new SpecialDayFormState(services, { kind, day: prepare && today });
  prepare?.(form);
  return <OpenedSample open={() => showFormDialog(services, specialDayDialog(form))} />;
}

export const screen: RegisteredScreen = {
  title: '生日、纪念日、倒数日表单',
  views: {
    生日: () => <Opened kind="birthday" />,
    农历生日: () => (
      <Opened
        kind="birthday"
        prepare={form => {
          form.setName('住在呼和浩特的大舅家最小的那位表妹的女儿（小名叫糖糖）');
          form.pickDate({ year: 1989, month: 12, day: 24, isLunar: true, isLeapMonth: false });
        }}
      />
    ),
    纪念日: () => (
      <Opened
        kind="anniversary"
        prepare={form => {
          form.setName('旅行 · 云南');
          form.pickDate({ year: 2024, month: 4, day: 20, isLunar: false, isLeapMonth: false });
          form.milestoneSection.change({ enabled: true });
          form.milestoneSection.applyTemplate('恋爱纪念');
          form.milestoneSection.openNodeForm(null);
        }}
      />
    ),
    倒数日: () => (
      <Opened
        kind="countdown"
        prepare={form => {
          // No date is picked here: the monthly repeat builds on the day that was handed in when
          // the form was created.
          form.setName('交周报');
          form.chooseRepeat('monthly');
          form.changeRepeat({ endMode: 'count', count: 12 });
        }}
      />
    ),
  },
};
