import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import type { CSSProperties } from 'react';
import logo from '../../../assets/images/logo.svg?url';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { promptOf, type QuickPrompt, type SamplePrompt } from './sample_prompts.tsx';
import styles from './welcome_view.module.css';

interface WelcomeViewProps {
  readonly prompts: readonly SamplePrompt[];
  readonly onChoose: (text: string) => void;
  /** Missing on phones, which have another way to the settings. */
  readonly onOpenSettings: (() => void) | undefined;
  /** Whether to say that the assistant understands speech and pictures, too. */
  readonly showsInputTip: boolean;
}

const rowCount = 4;

/** What the panel shows until the first question. */
export function WelcomeView({ prompts, onChoose, onOpenSettings, showsInputTip }: WelcomeViewProps) {
  return (
    <div className={styles.welcome}>
      <header className={styles.greeting}>
        <img src={logo} alt="" width={42} height={42} />
        <div>
          <h1>嗨！我是Corvi 👋</h1>
          <p>你的贴心日历小助手，有什么需要尽管说～</p>
        </div>
        {onOpenSettings && (
          <CvAppBarActionButton
            icon={<SettingsOutlined />}
            tooltip="智能设置"
            size={44}
            iconSize={20}
            onClick={onOpenSettings}
          />
        )}
      </header>
      <ScrollEdgeRow>
        <div
          className={styles.cards}
          style={{ '--columns': Math.ceil(prompts.length / rowCount) } as CSSProperties}
        >
          {prompts.map(({ title, text, icon: Icon }) => (
            <ButtonBase key={title} className={styles.card} onClick={() => onChoose(text)}>
              <strong>
                <Icon />
                {title}
              </strong>
              <span>{text}</span>
            </ButtonBase>
          ))}
        </div>
      </ScrollEdgeRow>
      {showsInputTip && (
        <p className={styles.tip}>
          <LightbulbOutlined />
          也可以直接给我发语音 🎤、截图 📸、相册图片 🖼️ 或现场拍照
          📷，我会先帮你识别内容，再顺手整理成可用的信息。
        </p>
      )}
    </div>
  );
}

interface QuickPromptsProps {
  readonly prompts: readonly QuickPrompt[];
  readonly onChoose: (text: string) => void;
}

export function QuickPrompts({ prompts, onChoose }: QuickPromptsProps) {
  return (
    <div className={styles.strip}>
      <ScrollEdgeRow>
        <div className={styles.chips}>
          {prompts.map(prompt => (
            <ButtonBase key={prompt.label} className={styles.chip} onClick={() => onChoose(promptOf(prompt))}>
              {prompt.label}
            </ButtonBase>
          ))}
        </div>
      </ScrollEdgeRow>
    </div>
  );
}
