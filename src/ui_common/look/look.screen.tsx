/*
 * Draws a gallery screen with two views for judging the look by eye. The first sets out text
 * styles, controls, the colours of the current palette and buttons that raise toasts, all in
 * titled sections. The second draws the same piece of a calendar for each colour preset, once
 * light and once dark. There the palette is not handed down as a prop: `PaletteScope` supplies it
 * as context and as style variables to all that lies inside it.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import EventRounded from '@mui/icons-material/EventRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import Chip from '@mui/material/Chip';
import Fab from '@mui/material/Fab';
import FormControlLabel from '@mui/material/FormControlLabel';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import MenuItem from '@mui/material/MenuItem';
import MenuList from '@mui/material/MenuList';
import Paper from '@mui/material/Paper';
import Radio from '@mui/material/Radio';
import Slider from '@mui/material/Slider';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { toastCenterKey } from '../feedback/toast_center.ts';
import type { RegisteredScreen } from '../gallery/registered_screen.ts';
import { Hint } from '../hints/hint.tsx';
import { useService } from '../state/services_context.tsx';
import { usePalette } from './app_theme_provider.tsx';
import { cssColor } from './color.ts';
import { colorPresets } from './color_presets.ts';
import styles from './look_screen.module.css';
import { PaletteScope } from './palette_scope.tsx';

/**
 * Each view is a function, so its elements are made only when it is called, and the view that is
 * not asked for costs nothing.
 */
export const screen: RegisteredScreen = {
  title: '外观与消息',
  views: {
    文字与控件: () => <Controls />,
    全部配色: () => <Presets />,
  },
};

/**
 * Most inputs get only a default value and keep their own state, so they can be tried out. The
 * toggle group and the radio button get a fixed value without a handler and therefore stay as they
 * are: the group remains on "month" whatever is clicked. The empty `onDelete` is there because a
 * chip shows its delete icon only when it has such a handler.
 */
function Controls() {
  // `variant` sets the look and `component` the tag. The samples in heading styles are rendered as
  // paragraphs, so that the outline of the page holds just the title and the names of the
  // sections. Buttons that show an icon alone carry an `aria-label`, as they have no text to be
  // named by.
  return (
    <main className={styles.page}>
      <Typography variant="h1">外观与消息</Typography>
      <div className={styles.columns}>
        <Section title="颜色">
          <Colors />
        </Section>
        <Section title="文字">
          <Typography variant="h6" component="p">
            四月二十三日 星期三
          </Typography>
          <Typography variant="subtitle1" component="p">
            项目周会与季度安排
          </Typography>
          <Typography variant="body1">下午三点在二楼会议室，带上讨论稿。</Typography>
          <Typography variant="body2">春眠不觉晓，处处闻啼鸟。Spring 2025，第 17 周。</Typography>
          <Typography variant="subtitle2" component="p">
            提前十五分钟提醒
          </Typography>
          <Typography variant="caption" color="textSecondary">
            农历三月廿六 · 谷雨后三天
          </Typography>
          <Typography variant="overline">休 班 初一 十五</Typography>
        </Section>
        <Section title="按钮">
          <div className={styles.row}>
            <Button variant="contained" startIcon={<AddRounded />}>
              新建日程
            </Button>
            <Button variant="outlined">导入</Button>
            <Button>取消</Button>
          </div>
          <div className={styles.row}>
            <Button variant="contained" color="error">
              删除
            </Button>
            <Button variant="contained" disabled>
              保存
            </Button>
            <Hint title="搜索日程、待办和便签">
              <IconButton aria-label="搜索">
                <SearchRounded />
              </IconButton>
            </Hint>
            <Fab color="primary" size="medium" aria-label="新建">
              <AddRounded />
            </Fab>
          </div>
          <ToggleButtonGroup exclusive value="month" aria-label="视图">
            <ToggleButton value="day">日</ToggleButton>
            <ToggleButton value="week">周</ToggleButton>
            <ToggleButton value="month">月</ToggleButton>
            <ToggleButton value="year">年</ToggleButton>
          </ToggleButtonGroup>
          <div className={styles.row}>
            <Chip label="工作" color="primary" />
            <Chip label="家庭" />
            <Chip label="学习" variant="outlined" onDelete={() => {}} />
          </div>
        </Section>
        <Section title="输入">
          <TextField className={styles.wide} label="标题" defaultValue="和设计师碰头" />
          <TextField className={styles.wide} label="地点" placeholder="添加地点" />
          <TextField
            className={styles.wide}
            label="网址"
            defaultValue="calendar"
            error
            helperText="请输入完整的地址"
          />
          <TextField
            className={styles.wide}
            label="备注"
            multiline
            minRows={2}
            defaultValue={'带上样稿\n结束后一起吃午饭'}
          />
        </Section>
        <Section title="选择">
          <div className={styles.row}>
            <FormControlLabel control={<Switch defaultChecked />} label="全天" />
            <FormControlLabel control={<Switch />} label="重复" />
          </div>
          <div className={styles.row}>
            <FormControlLabel control={<Checkbox defaultChecked />} label="显示农历" />
            <FormControlLabel control={<Radio checked />} label="周一开始" />
          </div>
          <Slider defaultValue={60} aria-label="字号" />
          <LinearProgress className={styles.wide} variant="determinate" value={45} aria-label="进度" />
        </Section>
        <Section title="菜单">
          <Paper className={styles.menu}>
            <MenuList>
              <MenuItem selected>移到明天</MenuItem>
              <MenuItem>复制到…</MenuItem>
              <MenuItem disabled>分享</MenuItem>
              <MenuItem className={styles.destructive}>删除</MenuItem>
            </MenuList>
          </Paper>
        </Section>
        <Section title="消息">
          <Messages />
        </Section>
      </div>
    </main>
  );
}

/**
 * Title and children are siblings in one element, so the layout of the section class applies to
 * both alike. The title is an h2, one level below the h1 of the page.
 */
function Section({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section className={styles.section}>
      <Typography variant="subtitle1" component="h2">
        {title}
      </Typography>
      {children}
    </section>
  );
}

/**
 * Lists the roles of the palette itself, not the variables derived from it, so a shade such as
 * `accent-fill` does not appear. The filter drops `brightness`, which is a string. A colour role
 * added to the palette shows up here without a change, since colours are numbers, and its property
 * name serves as both label and key.
 */
function Colors() {
  const colors = Object.entries(usePalette()).filter(([, color]) => typeof color === 'number');
  return (
    <ul className={styles.colors}>
      {colors.map(([role, color]) => (
        <li key={role}>
          <span className={styles.swatch} style={{ background: cssColor(color) }} />
          {role}
        </li>
      ))}
    </ul>
  );
}

function Messages() {
  const toasts = useService(toastCenterKey);
  // Running the action only raises a second toast; no schedule is deleted or restored. `run` is a
  // function, so that the second message waits for the click on the action instead of appearing
  // while this component renders.
  const undo = { label: '撤销', run: () => toasts.showToast('已恢复') };
  return (
    <div className={styles.row}>
      <Button variant="outlined" onClick={() => toasts.showSuccessToast('已保存')}>
        成功
      </Button>
      <Button variant="outlined" onClick={() => toasts.showWarningToast('开始时间晚于结束时间')}>
        提醒
      </Button>
      <Button variant="outlined" onClick={() => toasts.showErrorToast('没有保存，请重试')}>
        错误
      </Button>
      <Button variant="outlined" onClick={() => toasts.showToast('已删除 3 个日程', { action: undo })}>
        撤销
      </Button>
      <Button variant="outlined" onClick={() => toasts.showOverlayToast('已是最新版本')}>
        居中
      </Button>
    </div>
  );
}

/**
 * Both palettes of a preset stand in one section, to be compared side by side with the same
 * content. `brightness` can be the key of a scope because the two differ in it: one is light, the
 * other dark. The scopes are independent of the scheme the app is in, so the dark half can be
 * judged while the app is light.
 */
function Presets() {
  return (
    <main className={styles.presets}>
      <Typography variant="h1">全部配色</Typography>
      {colorPresets.map(preset => (
        <section key={preset.key} className={styles.preset}>
          <Typography variant="subtitle1" component="h2">
            {preset.label}
          </Typography>
          {[preset.light, preset.dark].map(palette => (
            <PaletteScope key={palette.brightness} palette={palette}>
              <Week />
            </PaletteScope>
          ))}
        </section>
      ))}
    </main>
  );
}

/** A piece of a calendar, to judge a preset by. */
function Week() {
  // The dates count up from 20, so the selected cell, index 3, reads 23 with 十一 below it. The
  // lunar texts double as keys and must therefore stay distinct. The switch has no visible label,
  // so its name is passed through `slotProps` to the input element, the one that takes the focus.
  return (
    <div className={styles.calendar}>
      <div className={styles.week}>
        {['初八', '初九', '谷雨', '十一', '十二', '十三', '十四'].map((lunar, index) => (
          <span key={lunar} className={index === 3 ? styles.selected : undefined}>
            {20 + index}
            <small>{lunar}</small>
          </span>
        ))}
      </div>
      <div className={styles.card}>
        <EventRounded />
        <span>
          项目周会
          <small>15:00 – 16:00</small>
        </span>
        <a href="#week">详情</a>
      </div>
      <div className={styles.row}>
        <Button variant="contained">保存</Button>
        <Button>取消</Button>
        <Switch defaultChecked slotProps={{ input: { 'aria-label': '提醒' } }} />
      </div>
    </div>
  );
}
