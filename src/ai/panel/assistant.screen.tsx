/*
 * Shows the assistant's panel in the gallery, in states from the welcome to very long
 * conversations. Each view gives `Sample` its rows, actions, attachments or options, and `Sample`
 * builds a `SampleConversation` from them on the services of the panel. What is shown therefore
 * comes from fixed rows and not from a service.
 */
import { writeWav } from '../../ai_client/speech/write_wav.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { allAssistantAbilities } from '../../platform/assistant.ts';
import type { PickedFile } from '../../platform/files.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { samplePicture } from '../input/fixtures/sample_picture.ts';
import { leavePlan, longAnswer, SampleConversation, type SampleRow } from './fixtures/sample_conversation.ts';
import { SamplePanel } from './sample_card.tsx';

const tripQuestion = '帮我规划三天两夜的成都行程，住在春熙路附近，不想太赶';
/** An answer that tries what none may do: fetch a picture, run a script. */
const foreignAnswer =
  '<img src="http://127.0.0.1:9/a"> ![图](http://127.0.0.1:9/b) [点我](javascript:alert(1)) [官网](https://example.com)';
const offline = '网络连接异常，请检查网络后重试。';

/** The actions that the suggestions of the first version lead to. */
const answered = [
  ...[
    'plan_leave',
    'query_weather',
    'suggest_todo',
    'query_birthday',
    'query_anniversary',
    'query_countdown',
  ],
  ...['list_special_workdays', 'query_holiday_date', 'query_almanac', 'solar_to_lunar', 'count_workdays'],
  'calculate_date',
];
/**
 * Added to the list above in the second welcome view only, so the two views differ by what these
 * actions bring.
 */
const further = ['plan', 'create', 'query', 'update', 'summarize', 'conflict', 'split_todo', 'extract_todos'];

/**
 * Three sizes and proportions, used both as attachments and within the rows.
 */
const photos = [
  samplePicture(600, 450, 0x8fb8de),
  samplePicture(300, 650, 0xf2c14e),
  samplePicture(90, 60, 0x7fb069),
];
/**
 * 64,000 samples fill 4 seconds at 16,000 a second. A new array holds zeros, so the recording is
 * silent.
 */
const speech = { wav: writeWav(new Float32Array(64_000)), seconds: 4 };

interface SampleProps {
  readonly rows?: readonly SampleRow[];
  readonly actions?: readonly string[];
  /**
   * Taken from the constructor, so it follows when the options of the conversation change.
   */
  readonly options?: ConstructorParameters<typeof SampleConversation>[2];
  readonly attachments?: readonly PickedFile[];
}

function Sample({ rows = [], actions = answered, options, attachments = [] }: SampleProps) {
  return (
    <SamplePanel
      prepare={services => {
        const abilities = new ValueNotifier(allAssistantAbilities);
        // Grants all abilities and empties the function that looks for them, so that a later look
        // cannot replace the sample's value.
        Object.assign(services.get(assistantEntryKey), { abilities, lookForAbilities() {} });
        const chat = new SampleConversation(services.get(deviceKey).clock, rows, options);
        chat.attachments.value = attachments;
        // The panel gets the actions as a set, so a name given twice would count once.
        return { chat, actions: new Set(actions) };
      }}
    />
  );
}

/**
 * The keys are the names of the views. The last one makes 100 pairs of question and answer, which
 * `flat` joins into 200 rows. Every ninth answer from index 4 on is the long one: 4, 13 and so on
 * up to 94, 11 in all, so that short and tall rows alternate while scrolling.
 */
export const screen: RegisteredScreen = {
  title: 'Corvi助手',
  views: {
    欢迎: () => <Sample />,
    欢迎以后: () => <Sample actions={[...answered, ...further]} />,
    长回答: () => (
      <Sample rows={[{ ask: tripQuestion }, { say: { kind: 'markdown', markdown: longAnswer } }]} />
    ),
    // One question with two needs, halfway through: the first has its answer and a link, the
    // second is still pending.
    进行中: () => (
      <Sample
        rows={[
          { ask: '今年端午节是哪天，再看看这周末北京的天气' },
          { say: { kind: 'text', text: '发现了 2 个独立需求，帮你依次处理...', isStatus: true } },
          { say: { kind: 'markdown', markdown: '**2027年端午节**是6月9日，星期三。' } },
          { say: { kind: 'navLink', text: '去看看节假日', link: { destination: 'holiday', tab: 0 } } },
          { say: { kind: 'text', text: '我来看看天气怎么安排更合适...' }, pending: true },
        ]}
      />
    ),
    // Cut after 64 characters and still pending, so the Markdown may break off in the middle of a
    // construct.
    书写中: () => (
      <Sample
        rows={[
          { ask: tripQuestion },
          { say: { kind: 'markdown', markdown: longAnswer.slice(0, 64) }, pending: true },
        ]}
      />
    ),
    // Part of an answer has arrived before the failure, so both stay visible, and the last row
    // offers another try.
    失败: () => (
      <Sample
        rows={[
          { ask: '讲个笑话' },
          { say: { kind: 'markdown', markdown: '从前有一个日历，它每天都掉一页，最后它说：' } },
          { say: { kind: 'text', text: offline, canRetry: true } },
        ]}
      />
    ),
    // Pictures and recordings once with and once without a text, pending or failed. The casts are
    // needed where an indexed element may be undefined for the type checker.
    图片和语音: () => (
      <Sample
        attachments={photos}
        rows={[
          { ask: '', say: { kind: 'image', picture: photos[0] as PickedFile, text: '家长会' } },
          { ask: '', say: { kind: 'image', picture: photos[2] as PickedFile }, pending: true },
          {
            ask: '',
            say: {
              kind: 'image',
              picture: photos[1] as PickedFile,
              failure: '图片过大，请裁剪到课表区域后重试，保留星期和节次表头。',
            },
          },
          { say: { kind: 'text', text: '我先看看内容里提到了什么安排...' }, pending: true },
          { ask: '', say: { kind: 'voice', recording: speech }, pending: true },
          { ask: '', say: { kind: 'voice', recording: { ...speech, seconds: 58 }, text: '春节还有多久' } },
        ]}
      />
    ),
    拼假: () => (
      <Sample
        rows={[
          { ask: '劳动节怎么拼假，最多能休几天' },
          { say: leavePlan },
          { say: { kind: 'navLink', text: '去看看节假日', link: { destination: 'holiday', tab: 2 } } },
        ]}
      />
    ),
    // The foreign answer comes first, then a link for each of four destinations. `as const` keeps
    // their names as literal types, which the link expects. A new question here is answered with
    // the long text 50 times over.
    链接: () => (
      <Sample
        options={{ answer: longAnswer.repeat(50) }}
        rows={[
          { say: { kind: 'markdown', markdown: foreignAnswer } },
          ...(['todo', 'note', 'record', 'schedule'] as const).map(to => ({
            say: { kind: 'navLink', text: to, link: { destination: to } } as const,
          })),
        ]}
      />
    ),
    '再写 5,000 字': () => <Sample options={{ answer: longAnswer.repeat(12), atOnce: 5_000 }} />,
    '200 条': () => (
      <Sample
        rows={Array.from({ length: 100 }, (_, index) => [
          { ask: `${index + 1}天后是几号？` },
          {
            say: {
              kind: 'markdown',
              markdown: index % 9 === 4 ? longAnswer : '那天是 **星期五**。',
            } as const,
          },
        ]).flat()}
      />
    ),
  },
};
