import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { Services } from '../../../app_state/services.ts';
import { arrangeManagerKey } from '../../../special_days/shifts/store/arrange_manager.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { sampleShiftPlan, shownPlans } from './card_plan.ts';

/** Gives previews of cards an example of a shift plan, also for users who have a plan. */
export function WithSamplePlan({ children }: { readonly children: ReactNode }) {
  const services = useContext(ServicesContext);
  const [own] = useState(() => {
    const { clock, databases } = services.get(deviceKey);
    return new Services(services).provide(
      arrangeManagerKey,
      shownPlans(databases, [sampleShiftPlan(clock.today)]),
    );
  });
  return <ServicesContext value={own}>{children}</ServicesContext>;
}
