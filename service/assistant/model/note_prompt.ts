import type { JsonObject } from '../../../src/base/text/json_object.ts';
import { textForm } from '../../../src/base/text/stored_values.ts';
import type { Asked } from './json_prompt.ts';
import type { StreamedPrompt } from './streamed_prompt.ts';

/** Rewrites a note. Its pictures are only marks to the model, and are put back. */
export const notePrompt: StreamedPrompt = {
  task: `content 是用户的一条便签（HTML）。按 action 处理它，只输出处理后的便签正文，会直接放回便签里：
polish：润色，表达更顺，保留原意和全部信息；expand：扩写，补齐上下文，不编造事实；format：只改排版（加粗、分段、列表、标题），不改文字；suggest：原文不动，在最后加一个标题“建议”和几条怎样写得更清楚的建议；summarize：总结要点。
只用这些标签：p br strong em u s ul ol li h1 h2 h3 blockquote a。〔图片1〕这样的标记代表图片，原样留在合适的位置。不要代码块，不要开场白或解释。`,
  temperature: 0.4,
  mayBeCutShort: false,
  data({ body }) {
    let count = 0;
    const { action } = body;
    return { action, content: contentOf(body).replace(picture, () => `〔图片${++count}〕`) };
  },
  write: putPicturesBack,
};

const picture = /<img\b[^>]*>/g;

function contentOf({ content }: JsonObject): string {
  return (textForm(content) ?? '').replace(/^【当前输入】\n/, '');
}

/** Puts the pictures in place of their marks. One that the model has lost follows at the end. */
async function* putPicturesBack(said: AsyncIterable<string>, { body }: Asked): AsyncGenerator<string> {
  const left = new Map((contentOf(body).match(picture) ?? []).map((tag, index) => [String(index + 1), tag]));
  const take = (number: string) => {
    const tag = left.get(number) ?? '';
    left.delete(number);
    return tag;
  };
  // End tags stand in the data as they do in JSON, and some models write them so, too.
  const write = (text: string) =>
    text.replaceAll('<\\/', '</').replace(/〔图片(\d+)〕/g, (_, number: string) => take(number));
  let held = '';
  let isEmpty = true;
  for await (const piece of said) {
    held += piece;
    // A mark may come in two pieces.
    const ready = held.length - (/(?:〔[^〕]{0,6}|<\\?)$/.exec(held)?.[0].length ?? 0);
    const text = write(held.slice(0, ready));
    held = held.slice(ready);
    if (text === '') continue;
    isEmpty = false;
    yield text;
  }
  if (!isEmpty) yield [write(held), ...[...left.values()].map(tag => `<p>${tag}</p>`)].join('');
}
