import { useContext } from 'react';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { todoDialog } from '../open/show_form.tsx';
import { type TodoFormInput, TodoFormState } from './todo_form.ts';

interface OpenedProps extends TodoFormInput {
  readonly prepare?: (form: TodoFormState) => void;
}

function Opened({ prepare, ...input }: OpenedProps) {
  const services = useContext(ServicesContext);
  const form = new TodoFormState(services, input);
  // Runs before the dialog is drawn, so the form appears in its prepared state at once.
  prepare?.(form);
  return <OpenedSample open={() => showFormDialog(services, todoDialog(form))} />;
}

/**
 * Long enough to wrap, and used both as the title and as a sub-task.
 */
const longText = '12月每周三晚上8点把去年的发票按月份整理好并扫描成一份文件，再核对每一笔报销是否已经到账';

export const screen: RegisteredScreen = {
  title: '待办表单',
  views: {
    新建: () => <Opened />,
    日期: () => <Opened text="每周三晚上8点瑜伽课" prepare={form => form.toggleDates()} />,
    全部: () => (
      <Opened
        text={longText}
        priority="high"
        tagIds={['default_tag_work', 'default_tag_family']}
        prepare={form => {
          form.setTexts({ description: '见 https://example.com/a，密码123' });
          for (const text of ['一月到三月', longText, '其余']) {
            // The text has to be set first, because adding takes what stands in the field for the
            // next sub-task.
            form.subTasks.setNewText(text);
            form.addSubTask();
          }
          form.toggleSubTasks();
        }}
      />
    ),
  },
};
