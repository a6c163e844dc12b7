/*
 * Renders one page that shows the rows, switches, chips, buttons and texts of this folder in fixed
 * states, filled with literal sample data. `RowSamples` places the sections, and each section that
 * needs state keeps it in its own `useState`, so a choice made in one section reaches no other and
 * is gone once the page unmounts. Within a section, several controls often share one value on
 * purpose visible: moving one moves the others. Only `Editor` asks for a service, so the page has
 * to be drawn where `useService` can supply the presenter.
 */
import CalendarMonthRounded from '@mui/icons-material/CalendarMonthRounded';
import CloudSyncRounded from '@mui/icons-material/CloudSyncRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FlagRounded from '@mui/icons-material/FlagRounded';
import NotificationsActiveRounded from '@mui/icons-material/NotificationsActiveRounded';
import PaletteRounded from '@mui/icons-material/PaletteRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import TodayOutlined from '@mui/icons-material/TodayOutlined';
import Button from '@mui/material/Button';
import RadioGroup from '@mui/material/RadioGroup';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { DropdownField } from '../segments/dropdown_field.tsx';
import { SegmentedButtonGroup } from '../segments/segmented_button_group.tsx';
import { useService } from '../state/services_context.tsx';
import { ChoiceChipGroup } from './choice_chip_group.tsx';
import { ColorSwatchOptions } from './color_swatch_options.tsx';
import { CompactSwitch } from './compact_switch.tsx';
import { CvAppBarActionButton } from './cv_app_bar_action_button.tsx';
import { EditorSheetBody } from './editor_sheet_body.tsx';
import { FilterBanner } from './filter_banner.tsx';
import { HighlightedText } from './highlighted_text.tsx';
import { PillChip } from './pill_chip.tsx';
import { ProgressRing } from './progress_ring.tsx';
import { RadioRow } from './radio_row.tsx';
import styles from './row_samples.module.css';
import { SettingsGroup } from './settings_group.tsx';
import { SettingsRow } from './settings_row.tsx';
import { SettingsSwitchRow } from './settings_switch_row.tsx';
import { SideBarToggleButton } from './side_bar_toggle_button.tsx';
import { TitledTooltip } from './titled_tooltip.tsx';
import { VoiceClipPill } from './voice_clip_pill.tsx';

/**
 * Handing over a handler is itself a state to show: `SettingsRow`, for one, becomes a button with
 * a chevron only when it gets `onClick`. An empty function gives that look without any effect.
 */
const noAction = () => {};

/** All rows, buttons and switches in their states. */
export function RowSamples() {
  // The sections are components of their own, so a state change in one draws only that section
  // again, not the whole page.
  return (
    <main className={styles.page}>
      <Typography variant="h1" className={styles.wide}>
        行与按钮
      </Typography>
      <Settings />
      <Switches />
      <Choices />
      <Editor />
      <Buttons />
      <Texts />
    </main>
  );
}

/**
 * Goes through the forms of `SettingsRow`. With `onClick` the row is a button; without it, a plain
 * `div`. That is why the rows whose `trailing` holds a segmented control, a drop-down or a button
 * get no `onClick`: a button must not contain another control. The busy row shows progress in
 * place of the chevron and ignores presses but can keep the focus, while the disabled one is a
 * truly disabled button.
 */
function Settings() {
  // Holds the `value` of one of the two options below, not its label, so a renamed option value
  // has to be changed here too.
  const [style, setStyle] = useState('calendar');
  return (
    <div>
      <SettingsGroup>
        <SettingsRow icon={<CloudSyncRounded />} title="云同步" trailing="刚刚" onClick={noAction} />
        <SettingsRow
          icon={<PaletteRounded />}
          iconColor="#e45a76"
          title="外观设置"
          subtitle="配色、深色模式与背景图片"
          onClick={noAction}
        />
        <SettingsRow
          icon={<CalendarMonthRounded />}
          title="日历设置"
          subtitle="格线、周数、三伏三九、每周起始日，以及新建日程时使用的默认日历分类"
          onClick={noAction}
        />
      </SettingsGroup>
      <SettingsGroup title="时间" footnote="铃声不可用，已使用默认声音">
        <SettingsRow title="每周起始日" subtitle="选择每周的第一天" trailing="周一" onClick={noAction} />
        <SettingsRow
          title="日期选择器风格"
          subtitle="新建日程/待办等纯公历日期选择使用的交互样式"
          trailing={
            <SegmentedButtonGroup
              label="日期选择器风格"
              value={style}
              options={[
                { value: 'calendar', label: '日历视图' },
                { value: 'dropdown', label: '下拉选择' },
              ]}
              onChange={setStyle}
            />
          }
        />
        <SettingsRow
          title="启动页面"
          trailing={<DropdownField label="上次使用" semanticLabel="启动页面：上次使用" />}
        />
        <SettingsRow
          title="自定义周数起始日期"
          subtitle="两个日期都选定时，只给其间的各周编号"
          trailing={<Button variant="outlined">2026年9月1日</Button>}
        />
        <SettingsRow title="铃声" trailing="清晨的鸟鸣与远处的钟声（渐强，三十秒）" onClick={noAction} />
        <SettingsRow title="正在导入" trailing="128 个日程" busy onClick={noAction} />
        <SettingsRow title="连接手表" subtitle="这台设备没有蓝牙" disabled onClick={noAction} />
        <SettingsRow title="版本" trailing="3.2.1" />
      </SettingsGroup>
    </div>
  );
}

/**
 * One boolean drives several switches. `isOn` starts as true, so the weather row is on and the
 * fading row, which shows `!isOn`, is off. Turning fading on calls `setOn(false)`, and the
 * weather, reminder and family switches go off with it. The last two rows have no `onChange`,
 * which `SettingsSwitchRow` turns into `disabled`; the busy row does have one and is read-only
 * instead.
 */
function Switches() {
  const [isOn, setOn] = useState(true);
  // Null is the third value a `CompactSwitch` takes beside true and false, here for calendars of
  // which only some are on. The switch next to it has a fixed null and no `onChange`, so that
  // state stays in view after this one has been moved.
  const [parts, setParts] = useState<boolean | null>(null);
  return (
    <div>
      <SettingsGroup title="显示">
        <SettingsSwitchRow title="显示天气" value={isOn} onChange={setOn} />
        <SettingsSwitchRow
          title="淡化过期日程"
          subtitle="开启后，月视图和周视图中过期日程/待办会降低透明度显示"
          value={!isOn}
          onChange={value => setOn(!value)}
        />
        <SettingsSwitchRow
          icon={<NotificationsActiveRounded />}
          title="微信提醒"
          value={isOn}
          onChange={setOn}
          onHelp={noAction}
        />
        <SettingsSwitchRow title="邮件提醒" subtitle="正在保存" value busy onChange={noAction} />
        <SettingsSwitchRow title="周六显示休" subtitle="单双周模式下自动启用" value />
        <SettingsSwitchRow title="周日显示休" value={false} />
      </SettingsGroup>
      <div className={styles.line}>
        <CompactSwitch label="全部日历" value={parts} onChange={setParts} />
        <CompactSwitch label="部分日历" value={null} />
        <CompactSwitch label="家庭" color="#e4782e" value={isOn} onChange={setOn} />
      </div>
    </div>
  );
}

/**
 * Shows single choice as radio rows, chips and swatches, and multiple choice as pill chips. The
 * components hold no choice that this section relies on: each gets its selection from the state
 * here and reports a press through a callback.
 */
function Choices() {
  // Shared by both radio groups, which hold different values: 'count' or 'date' in the first, the
  // name of a list in the second. Pressing 收件箱 stores that name, so no row of the first group is
  // marked any more. The row 不结束 is fixed at `selected={false}` and stays unmarked whatever this
  // holds.
  const [end, setEnd] = useState('count');
  // An id, shared by two chip groups. In the first the ids are the positions in the array, so 2 is
  // 少; in the second they are written out, and 2 is 中. Choosing 多 stores 4, an id that the second
  // group does not have.
  const [flow, setFlow] = useState(2);
  // The `key` of a swatch, not its colour number.
  const [color, setColor] = useState('blue');
  // The names of the selected chips. Both rows of chips read this list, so 今天, which stands in
  // both, changes in both at once, whereas 已加星标 and 星标 are different names and change apart.
  const [filters, setFilters] = useState(['今天']);
  // Takes the name out if it is there and appends it if not. From ['今天'], pressing 已加星标 gives
  // ['今天', '已加星标'], and pressing 今天 then leaves ['已加星标']. Both ways build a new array, because
  // React skips an update that hands back the same one.
  const toggle = (name: string) =>
    setFilters(filters.includes(name) ? filters.filter(other => other !== name) : [...filters, name]);
  return (
    <div>
      <SettingsGroup title="结束条件">
        <RadioGroup aria-label="结束条件">
          <RadioRow
            title="按次数"
            selected={end === 'count'}
            onChange={() => setEnd('count')}
            trailing="12 次"
          />
          <RadioRow
            title="按日期"
            subtitle="总次数包含首次；调休的工作日也计算在内"
            selected={end === 'date'}
            onChange={() => setEnd('date')}
          />
          <RadioRow title="不结束" selected={false} />
        </RadioGroup>
      </SettingsGroup>
      <RadioGroup aria-label="移动到">
        {['收件箱', '和设计师一起准备的春季新品发布会与媒体沟通清单'].map(name => (
          <RadioRow
            key={name}
            title={name}
            markPosition="trailing"
            selected={end === name}
            onChange={() => setEnd(name)}
          />
        ))}
      </RadioGroup>
      <div className={styles.block}>
        <ChoiceChipGroup
          label="经量"
          items={['无', '很少', '少', '中等', '多'].map((label, id) => ({ id, label }))}
          value={flow}
          onChange={setFlow}
        />
        <ChoiceChipGroup
          label="优先级"
          items={[
            { id: 1, label: '高', color: '#e5484d', leading: <FlagRounded style={{ color: '#e5484d' }} /> },
            { id: 2, label: '中', color: '#f5a524', leading: <FlagRounded style={{ color: '#f5a524' }} /> },
          ]}
          value={flow}
          onChange={setFlow}
        />
        <div className={styles.line}>
          {['今天', '已加星标', '没有日期的待办'].map(name => (
            <PillChip
              key={name}
              label={name}
              selected={filters.includes(name)}
              onClick={() => toggle(name)}
            />
          ))}
        </div>
        <div className={styles.line}>
          {['今天', '星标'].map(name => (
            <PillChip
              key={name}
              compact
              icon={<FlagRounded />}
              label={name}
              selected={filters.includes(name)}
              onClick={() => toggle(name)}
            />
          ))}
        </div>
        <ColorSwatchOptions
          label="主题配色"
          options={[
            { key: 'blue', label: '蓝调', color: 0xff377fea },
            { key: 'warm', label: '暖阳', color: 0xffe4782e },
            { key: 'violet', label: '紫罗兰', color: 0xff8352bc },
            { key: 'pale', label: '月白', color: 0xffd7ecf1 },
          ]}
          value={color}
          onChange={setColor}
        />
      </div>
    </div>
  );
}

/**
 * Shows the same `ListEditor` in two places: directly in the group, and in a sheet that the row
 * below opens. Each place has an instance with its own state, so saving in one leaves the other as
 * it was.
 */
function Editor() {
  const presenter = useService(presenterKey);
  // The presenter hands `close` to the function that builds the content. The editor gets it
  // wrapped as `onCancel` and so need not know whether it stands in a sheet or on the page.
  const openSheet = () =>
    presenter.showAdaptiveFormSheet('编辑清单', close => <ListEditor onCancel={() => close(null)} />);
  return (
    <SettingsGroup title="编辑清单">
      <div className={styles.editor}>
        <ListEditor onCancel={noAction} />
      </div>
      <SettingsRow title="在表单中打开" onClick={openSheet} />
    </SettingsGroup>
  );
}

/**
 * Plays through the states of the editor body without storing anything. The name field is
 * uncontrolled: `defaultValue` only fills it at first, and what is typed is not read here.
 */
function ListEditor({ onCancel }: { readonly onCancel: () => void }) {
  // A number, as the swatch options above use, where the chips and switches take CSS strings such
  // as '#e4782e'.
  const [color, setColor] = useState(0xff2196f3);
  // Starts as false, which shows the error text. Saving sets it to true and takes the error away;
  // nothing finishes the save by itself, so the delete button serves to bring the first state
  // back.
  const [saving, setSaving] = useState(false);
  return (
    <EditorSheetBody
      color={color}
      onColorChange={setColor}
      saving={saving}
      onSave={() => setSaving(true)}
      onCancel={onCancel}
      actions={
        <Button color="error" onClick={() => setSaving(false)}>
          删除
        </Button>
      }
      error={saving ? undefined : '已有同名的清单'}
    >
      <TextField label="清单名称" defaultValue="读书" />
    </EditorSheetBody>
  );
}

/**
 * Shows the side bar button in both modes and the action button in its densities, then voice clips
 * of three lengths. In menu mode `collapsed` has no effect; the second button flips it, which
 * changes its tooltip.
 */
function Buttons() {
  const [isCollapsed, setCollapsed] = useState(false);
  // Belongs to the clip of 18 seconds alone; the others are given null and stay at rest. Playing
  // sets a fixed 7, which fills 7/18 of the pill, about 39%, and does not count on. Since all
  // three share `onPlay`, pressing the clip of 1 or 90 seconds also starts the middle one.
  const [played, setPlayed] = useState<number | null>(null);
  return (
    <div className={styles.block}>
      <div className={styles.line}>
        <SideBarToggleButton menuMode collapsed onClick={noAction} />
        <SideBarToggleButton
          menuMode={false}
          collapsed={isCollapsed}
          onClick={() => setCollapsed(!isCollapsed)}
        />
        <CvAppBarActionButton icon={<SearchRounded />} tooltip="搜索" onClick={noAction} />
        <CvAppBarActionButton icon={<TodayOutlined />} tooltip="今天" density="compact" onClick={noAction} />
        <CvAppBarActionButton
          icon={<DeleteOutlineRounded />}
          tooltip="删除"
          density="dense"
          onClick={noAction}
        />
        <CvAppBarActionButton icon={<DeleteOutlineRounded />} tooltip="删除" />
      </div>
      <div className={styles.line}>
        {[1, 18, 90].map(seconds => (
          <VoiceClipPill
            key={seconds}
            seconds={seconds}
            playedSeconds={seconds === 18 ? played : null}
            onPlay={() => setPlayed(7)}
            onStop={() => setPlayed(null)}
          />
        ))}
      </div>
    </div>
  );
}

/**
 * Shows texts and rings that need no state. The query has two words whose order and case differ
 * from the text, to go with `splitQuery`. `ProgressRing` takes the share apart from the counts, so
 * the two must be kept in step by hand: 3 of 8 is 0.375, 24 of 24 is 1.
 */
function Texts() {
  return (
    <div className={styles.block}>
      <FilterBanner text="标签：工作、出差；清单：第三季度产品发布；不含已完成的待办" onClear={noAction} />
      <span>
        <HighlightedText text="周五和 Anna 开项目周会，会后整理周报" query="周会 anna" splitQuery />
      </span>
      <div className={styles.line}>
        <ProgressRing progress={0} done={0} total={8} />
        <ProgressRing progress={0.375} done={3} total={8} />
        <ProgressRing progress={1} done={24} total={24} />
        <TitledTooltip title="调休" message="国庆节前的周日上班，节日合并放假">
          <Button variant="outlined">说明</Button>
        </TitledTooltip>
      </div>
    </div>
  );
}
