/*
 * Draws a gallery page on which the presenter's menus and dialogs can be tried by hand. A table of
 * functions goes to OpenerButtons; such a function takes the presenter and the pressed button and
 * gives a promise of the answer. The page keeps the latest answer in one state and prints it in a
 * status line. A right click takes a shorter way: it calls the presenter directly, with the same
 * menu that the first button opens.
 */
import ArchiveRounded from '@mui/icons-material/ArchiveRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DriveFileMoveRounded from '@mui/icons-material/DriveFileMoveRounded';
import EditRounded from '@mui/icons-material/EditRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import Button from '@mui/material/Button';
import FormControlLabel from '@mui/material/FormControlLabel';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { OpenerButtons, type Openers } from '../gallery/opener_buttons.tsx';
import { LinkedText } from '../links/linked_text.tsx';
import type { MenuSection } from '../menus/menu_section.ts';
import { optionSections } from '../menus/option_sections.ts';
import { useService } from '../state/services_context.tsx';
import { DialogButtons } from './dialog_buttons.tsx';
import styles from './dialog_samples.module.css';
import { type Close, presenterKey } from './presenter.ts';

/**
 * Used by the first button and by the right click alike. The presenter builds new entries when it
 * opens a menu, so this array stays as it is.
 */
const itemMenu: readonly MenuSection<string>[] = [
  {
    title: '与设计师讨论春季发布会的会场布置与流程',
    entries: [
      { value: 'edit', label: '编辑', icon: EditRounded },
      { value: 'star', label: '标为重要', icon: StarRounded, iconColor: 0xffea8a25, selected: true },
      { value: 'move', label: '移动到另一个清单或日历分类，并保留原来的提醒', icon: DriveFileMoveRounded },
      { value: 'archive', label: '归档', icon: ArchiveRounded, enabled: false },
    ],
  },
  {
    entries: [
      { value: 'count', label: '子任务', trailing: () => <span className={styles.count}>12</span> },
      { value: 'delete', label: '删除', icon: DeleteOutlineRounded, destructive: true },
    ],
  },
];

const sortings = optionSections(
  [
    { value: '', label: '手动排序' },
    { value: 'time', label: '按时间' },
    { value: 'priority', label: '按优先级' },
  ],
  null,
);

const openers: Openers = {
  // Can open two layers in turn. When the menu's promise resolves, its layer no longer takes
  // answers, so the question comes after it. Choosing 删除 thus answers true or false, 编辑 gives
  // 'edit', and turning away gives null.
  菜单: async (presenter, button) => {
    const choice = await presenter.showAnchoredMenu(itemMenu, button, { width: 240, alignStart: true });
    return choice === 'delete' ? presenter.showDeleteConfirmDialog('确定删除这条日程吗？') : choice;
  },
  选项菜单: (presenter, button) => presenter.showAnchoredMenu(sortings, button, { maxHeight: 300 }),
  // Turning away gives false here and not null, since showConfirmDialog compares the answer with
  // true.
  确认: presenter =>
    presenter.showConfirmDialog({
      title: '覆盖已有的日程？',
      message:
        '导入的文件里有 12 条日程与已有的日程相同。覆盖后，原来的标题、地点和提醒会被文件中的内容代替。',
      confirmLabel: '覆盖',
    }),
  选择: presenter =>
    presenter.showChoiceDialog({
      title: '存在之前未完成的待办，如何处理？',
      message: '之前还有 3 天没有完成。',
      choices: [
        { value: 'future', label: '跳过之前所有未完成的' },
        { value: 'all', label: '将之前未完成的全部设置为完成' },
      ],
    }),
  删除确认: presenter =>
    presenter.showDeleteConfirmDialog(
      '确认删除「工作」吗？\n\n这会同时删除该分类下的全部 128 条日程，且不可撤销。',
      '删除日历分类',
    ),
  // With a deletePrompt there are three outcomes: the trimmed text, an empty text after a
  // confirmed delete, or null.
  文字输入: presenter =>
    presenter.showTextInputDialog('编辑标签', {
      hint: '标签名称',
      initialText: '春季发布会',
      maxLength: 80,
      deletePrompt: '删除「春季发布会」后，使用它的待办将移除这个标签。',
    }),
  // ListForm is handed over as an element and not called, so that its state belongs to a component
  // of its own.
  表单: presenter => presenter.showAdaptiveFormSheet('新建清单', close => <ListForm close={close} />),
  // Filters gets no close function, so this ends by dismissal and answers null.
  浮窗: (presenter, button) =>
    presenter.showAdaptiveFormSheet('显示', () => <Filters />, { maxWidth: 280, anchor: button }),
  对话框: presenter =>
    presenter.showSharedDialog<string>('通过网址订阅日历', () => <Subscription />, {
      width: 480,
      // Closes the same layer in which the body stands. After the first call a further press
      // changes nothing, since the layer is no longer open.
      actions: close => (
        <>
          <Button onClick={() => close(null)}>取消</Button>
          <Button variant="contained" onClick={() => close('订阅')}>
            订阅
          </Button>
        </>
      ),
    }),
};

interface DialogSamplesProps {
  /** The sample that is open from the start. */
  readonly open?: string;
}

export function DialogSamples({ open }: DialogSamplesProps) {
  const presenter = useService(presenterKey);
  const [answer, setAnswer] = useState('还没有打开过');
  return (
    <main className={styles.page}>
      <Typography variant="h1">对话框与菜单</Typography>
      <OpenerButtons
        openers={openers}
        opened={open}
        onAnswer={(answer, name) => setAnswer(`${name}：${answer}`)}
      />
      <p role="status">{answer}</p>
      <p
        className={styles.area}
        onContextMenu={async event => {
          // Must run before the await, or the browser would open its own menu as well.
          event.preventDefault();
          // A plain point has no getBoundingClientRect, by which LayerView knows to open the menu
          // at the pointer and not at a control.
          const point = { left: event.clientX, top: event.clientY };
          // JSON tells a text from a dismissal: "edit" is printed with quotes, null without.
          // Choosing 删除 asks nothing further here.
          setAnswer(`右键：${JSON.stringify(await presenter.showSectionedMenu(itemMenu, point))}`);
        }}
      >
        在这里点右键，或长按
      </p>
      <p>
        <LinkedText text="会议在 https://meet.example.com/j/8231，密码是 4417。资料见 www.example.com/资料，请提前看一遍。" />
      </p>
    </main>
  );
}

/**
 * Answers with the name alone; the other fields keep their own state. 取消 does not submit, as a
 * Material UI button has the type "button" unless told otherwise.
 */
function ListForm({ close }: { readonly close: Close<string> }) {
  const [name, setName] = useState('');
  return (
    <form
      onSubmit={event => {
        // Without this the browser would submit the form itself and load a page.
        event.preventDefault();
        close(name);
      }}
    >
      <div className={styles.form}>
        <TextField autoFocus label="名称" value={name} onChange={event => setName(event.target.value)} />
        <TextField label="说明" multiline minRows={3} defaultValue="发布会前后要做的事，每天早上看一遍" />
        <FormControlLabel control={<Switch defaultChecked />} label="在日历中显示" />
      </div>
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button type="submit" variant="contained">
          保存
        </Button>
      </DialogButtons>
    </form>
  );
}

/**
 * The labels double as React keys, so they must differ from one another.
 */
function Filters() {
  return (
    <div className={styles.form}>
      {['农历与节气', '已完成的待办', '纪念日、生日与倒数日'].map(label => (
        <FormControlLabel key={label} control={<Switch defaultChecked />} label={label} />
      ))}
    </div>
  );
}

function Subscription() {
  return (
    <div className={styles.form}>
      <TextField autoFocus label="日历网址" placeholder="https://" />
      <Typography variant="caption" color="textSecondary">
        订阅的日历每天更新一次。其中的日程只能查看，不能修改；取消订阅后它们会从日历中消失。
      </Typography>
    </div>
  );
}
