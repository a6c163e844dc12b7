import FitnessCenterRounded from '@mui/icons-material/FitnessCenterRounded';
import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import MenuBookRounded from '@mui/icons-material/MenuBookRounded';
import Button from '@mui/material/Button';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { GuidedSheet, NoticeCard } from './guided_sheet.tsx';
import styles from './tracker_link_help.module.css';

const title = '联动追踪记录怎么用';

export async function showTrackerLinkHelp(presenter: Presenter): Promise<void> {
  // The title is given to the presenter and drawn again by GuidedSheet, so it is hidden here to
  // keep it from showing twice. The result is not read: closing with true only ends the wait.
  await presenter.showAdaptiveFormSheet<true>(
    title,
    close => <TrackerLinkHelp onClose={() => close(true)} />,
    {
      maxWidth: 560,
      isTitleHidden: true,
    },
  );
}

function TrackerLinkHelp({ onClose }: { readonly onClose: () => void }) {
  return (
    <GuidedSheet
      title={title}
      icon={<HelpOutlineRounded />}
      subtitle={
        <>
          关联后，勾选待办完成，系统会在追踪记录里<strong>自动记一笔</strong>。取消勾选时撤回这一笔。
        </>
      }
      actions={
        <Button variant="contained" onClick={onClose}>
          知道了
        </Button>
      }
    >
      <div className={styles.cards}>
        <div className={styles.examples}>
          <NoticeCard
            icon={<FitnessCenterRounded />}
            title="自动打卡 · 每周健身"
            text="把「去健身」关联到「健身打卡」。练完勾选待办，系统就会自动记一次。"
          />
          <NoticeCard
            icon={<MenuBookRounded />}
            title="记录数值 · 每晚阅读"
            text="把「睡前阅读」关联到「阅读时长」。勾选完成后，按提示填入这次读了几分钟，就会保存一笔阅读记录。"
          />
        </div>
        <NoticeCard
          highlighted
          icon={<InsightsRounded />}
          title="在「追踪」里回看进度"
          text="打开关联的追踪项目，可以查看每次的记录明细、累计次数或数值统计，还能用图表看一段时间的变化。"
        />
      </div>
    </GuidedSheet>
  );
}
