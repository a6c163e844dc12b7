/*
 * Shows the two export sheets in the gallery with fixed notes: a short, a long and an empty one as
 * a picture, and the long one as Markdown. The handlers do nothing, so closing and copying have no
 * effect here.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { Note, noteTime } from '../store/note.ts';
import { noteExportText } from './note_export_text.ts';
import { NoteImageSheet } from './note_image_sheet.tsx';
import { NoteTextSheet } from './note_text_sheet.tsx';

/**
 * The first line repeats the title of the short note, so its card leaves it out. The two numbered
 * lists follow each other directly, so the second goes on with 2.
 */
const lines = [
  '<p>周末去杭州</p>',
  '<h2>行程与住宿</h2>',
  '<p>高铁 <strong>G7349</strong>，上午九点二十从虹桥出发，<em>记得带身份证</em>，<u>订单号</u>写在最后。</p>',
  '<ol><li>西湖边走一圈，从断桥到苏堤，下雨就改去浙江省博物馆</li></ol>',
  '<ol><li>晚饭：<s>外婆家</s> 知味观</li></ol>',
  '<ul><li>雨伞、充电器、两本书</li></ul>',
];
const short = new Note({ title: '周末去杭州', content: lines.join(''), tag: '旅行', updatedAt: noteTime(0) });
/**
 * The title differs from the first line here, so both are shown. The picture at the end makes
 * NoteImageState start with isFullText on, so the long text is not cut at first.
 */
const long = short.copyWith({
  title: '2026 上半年家庭财务盘点、保险续保与教育金准备清单，以及下半年要提前安排的几件事情',
  content: `${lines.join('').repeat(8)}<p><img src="https://example.com/missing.png"></p>`,
  tag: '家庭财务与保险续保教育金准备清单以及其他安排',
});
const nothing = () => {};
const frame = { width: 'min(100%, 420px)', margin: 'auto', padding: 16, background: 'var(--cv-surface)' };

export const screen: RegisteredScreen = {
  title: '导出便签',
  views: {
    图片: () => (
      <main style={frame}>
        <NoteImageSheet note={short} onClose={nothing} />
      </main>
    ),
    长便签: () => (
      <main style={frame}>
        <NoteImageSheet note={long} onClose={nothing} />
      </main>
    ),
    空便签: () => (
      <main style={frame}>
        <NoteImageSheet note={short.copyWith({ title: '', content: '', tag: '' })} onClose={nothing} />
      </main>
    ),
    文字: () => (
      <main style={frame}>
        <NoteTextSheet
          format="markdown"
          text={noteExportText(long, 'markdown')}
          onCopy={nothing}
          onClose={nothing}
        />
      </main>
    ),
  },
};
