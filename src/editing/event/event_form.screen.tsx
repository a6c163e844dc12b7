/*
 * Registers three views of the event form for the gallery: an empty one, one with its dates
 * unfolded and one with long texts. Each builds a real EventFormState from the services in the
 * context, prepares it and hands it to the same dialog that shows an event form elsewhere.
 */
import { useContext } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { eventDialog } from '../open/show_form.tsx';
import { EventFormState } from './event_form.ts';

interface OpenedProps {
  readonly text?: string;
  readonly prepare?: (form: EventFormState) => void;
}

function Opened({ text, prepare }: OpenedProps) {
  const services = useContext(ServicesContext);
  const { today } = services.get(deviceKey).clock;
  // A fixed hour keeps the picture the same at whatever time of day it is drawn.
  const form = new EventFormState(services, { start: today.with({ hour: 9 }), text });
  prepare?.(form);
  return <OpenedSample open={() => showFormDialog(services, eventDialog(form))} />;
}

function fill(form: EventFormState) {
  form.section.setZonesShown(true);
  form.section.change({ endTimezone: 'America/Argentina/Buenos_Aires' });
  // Long texts show how the rows wrap: the repeated part of the description alone has 200
  // characters.
  form.setTexts({
    location: '北京市西城区文津街 7 号自然博物馆南门广场，靠近游客服务中心和临时停车场的入口',
    description: `门票已经在网上预约：https://museum.example.com/tickets/2027/10/01\n${'水壶、帽子、身份证。'.repeat(20)}`,
  });
}

export const screen: RegisteredScreen = {
  title: '日程表单',
  views: {
    新建: () => <Opened />,
    日期: () => <Opened text="每周三晚上8点瑜伽课" prepare={form => form.toggleDates()} />,
    长文字: () => (
      <Opened
        text="每周三晚上8点带孩子去自然博物馆看新开的恐龙特展并在附近吃饭，再去买下周要用的文具"
        prepare={fill}
      />
    ),
  },
};
