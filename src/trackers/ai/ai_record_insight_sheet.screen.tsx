import { useContext, useState } from 'react';
import { SkillError } from '../../ai_client/skill_error.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AiRecordInsightSheet } from './ai_record_insight_sheet.tsx';
import type { TrackerAiSkill } from './tracker_ai_skill.ts';
import { trackerAiSkills } from './tracker_ai_skills.tsx';

interface SampleProps {
  readonly skill: TrackerAiSkill;
  readonly answer: () => AsyncIterable<string>;
}

function Sample({ skill, answer }: SampleProps) {
  const services = useContext(ServicesContext);
  const [pieces] = useState(answer);
  const info = trackerAiSkills.find(known => known.skill === skill);
  if (!info) return null;
  const props = { services, itemName: '跑步', answer: pieces, predictedDate: null, info, onClose: () => {} };
  return (
    <div style={{ maxWidth: 528, padding: 16, background: 'var(--cv-overlay)' }}>
      <AiRecordInsightSheet {...props} />
    </div>
  );
}

const text = `### 近期变化
这周跑了**五次**，比上周多一次，单次七到八公里。

1. 周三、周六最稳定
2. 雨天常常中断

### 建议
每周挑一天多跑一公里，其余照旧。
`;

async function* long() {
  yield text.repeat(6);
}

async function* growing() {
  yield text.slice(0, 30);
  await new Promise(() => {});
}

async function* failing() {
  yield text.slice(0, 30);
  throw new SkillError('network');
}

export const screen: RegisteredScreen = {
  title: '助手看追踪',
  views: {
    很长的预测: () => <Sample skill="nextPredict" answer={long} />,
    生成中: () => <Sample skill="summarize" answer={growing} />,
    中断: () => <Sample skill="trendAnalyze" answer={failing} />,
  },
};
