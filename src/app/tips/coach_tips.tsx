import AddRounded from '@mui/icons-material/AddRounded';
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import DashboardCustomizeOutlined from '@mui/icons-material/DashboardCustomizeOutlined';
import ReplayRounded from '@mui/icons-material/ReplayRounded';
import SwapVertRounded from '@mui/icons-material/SwapVertRounded';
import type { CoachTip } from './first_use_tips.ts';

/** The tips in their order. Their controls are marked with `data-tip`. */
export const coachTips: readonly CoachTip[] = [
  {
    selector: '[data-tip=tab]',
    icon: ReplayRounded,
    title: '快速回到今天',
    body: '重复点击已选中的「月历」或「日程」Tab，可以快速跳转回今天的日期。',
    placement: 'top',
    padding: 8,
  },
  {
    selector: '[data-tip=month]',
    icon: SwapVertRounded,
    title: '拖动展开 / 收缩日历',
    body: '在月历上向下拖动，可展开查看整月日程；向上拖动收缩为单行周视图，让下方的卡片信息更清晰。',
    placement: 'bottom',
    padding: 0,
  },
  {
    selector: '[data-tip=create]',
    icon: AddRounded,
    title: '快速新建',
    body: '点击此按钮可以快速新建日程、待办、便签等。根据当前页面智能切换创建类型。',
    placement: 'top',
    padding: 8,
  },
  {
    selector: '[data-tip=tabs]',
    icon: DashboardCustomizeOutlined,
    title: '自定义导航栏',
    body: '底部导航栏支持自定义，在设置中可以添加天气、生日、纪念日等快捷入口。',
    placement: 'top',
    padding: 4,
  },
  {
    selector: '[data-tip=assistant]',
    icon: AutoAwesomeRounded,
    title: 'AI 智能助手',
    body: '点击打开 AI 对话，输入"明天下午3点开会"自动创建日程。\n长按可语音录入，松手即识别。',
    placement: 'top',
    padding: 8,
  },
];
