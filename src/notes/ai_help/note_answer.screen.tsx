/*
 * Shows the result panel in three states without a service behind it. Each view hands Sample a
 * generator that plays the part of the service's stream. Sample reads it into a new NoteAnswer,
 * and the panel follows that answer as it would in the app.
 */
import { SkillError } from '../../ai_client/skill_error.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { NoteAnswer } from './note_answer.ts';
import { NoteResultPanel } from './note_result_panel.tsx';
import { rewritingSkills } from './note_skills.tsx';

const html = `<h2>周末去杭州</h2><p>高铁 <strong>G7349</strong>，上午九点二十从虹桥出发，记得带身份证。</p>
<ul><li>西湖边走一圈，从断桥到苏堤，下雨就改去浙江省博物馆</li><li>晚饭：知味观</li></ul>`;
/**
 * Never settles. Awaiting it after the first piece keeps the loop in read open, so document and
 * failure both stay null and the answer keeps coming.
 */
const never = new Promise<void>(() => {});
const height = 'min(100dvh, 580px)';
const frame = { display: 'flex', flexDirection: 'column', width: 'min(100%, 528px)', height } as const;

function Sample({ say }: { readonly say: () => AsyncIterable<string> }) {
  const answer = new NoteAnswer([]);
  // Needs no catch: read turns an error into the answer's failure.
  void answer.read(say());
  return (
    <main style={{ ...frame, margin: 'auto', padding: 16, boxSizing: 'border-box' }}>
      {rewritingSkills.slice(0, 1).map(skill => (
        <NoteResultPanel
          key={skill.action}
          skill={skill}
          answer={answer}
          sent={{ replaceWith: async () => false }}
          onClose={() => {}}
        />
      ))}
    </main>
  );
}

export const screen: RegisteredScreen = {
  title: '便签里的助手',
  views: {
    正在写: () => (
      <Sample
        say={async function* () {
          yield html.repeat(4);
          await never;
        }}
      />
    ),
    写好了: () => (
      <Sample
        say={async function* () {
          // The stream ends after this one piece, so read goes on to build the document.
          yield html.repeat(8);
        }}
      />
    ),
    失败: () => (
      <Sample
        // biome-ignore lint/correctness/useYield: it says nothing.
        say={async function* () {
          // Thrown before any piece. The kind is not network, so failureText passes this message
          // on unchanged.
          throw new SkillError('refused', '没有得到可用的回答，请换个说法再试。');
        }}
      />
    ),
  },
};
