/** 呢 may also end the first half: 那端午呢，最多请1天. */
const endsInNe = /呢(?:[？?。！!]*$|[，,])/;
/** A period is no item that was shown: 这个月的安排. */
const periods = /[这那]个(?=月|年|周|季度|星期|学期|假期)/g;

const patterns: readonly RegExp[] = [
  // Corrections.
  /^(不对|不是|我问的是|我说的是|我是说|改为|换到|再来|还是)/,
  // Only a date, a week, a lesson or how far a change reaches.
  /^(?:20\d{2}-\d{2}-\d{2}|第?[一二三四五六七八九十\d]+[周节]|仅这一次|只改这次|本次及以后|整学期)[。！!]*$/,
  // Some of the items that were shown.
  /(第[一二三四五六七八九十\d]+[个条项]|最后[一那]个|剩下的|都删|全部完成|标[为记].*完成)/,
  // Only a time.
  /^(?:那就|就)?(?:上午|下午|晚上|早上)?\d{1,2}(?:点(?:半|\d{1,2}分)?|:\d{2})(?:吧|可以|就行)?[。！!]*$/,
  /(刚才|刚刚|上面|上一条|上一个|前面|前一个|这条|那条|这个|那个|这件事|那件事|上述|前述)/,
  /(继续|接着|然后呢|细化一下|展开说说|补充一下|基于这个|围绕这个|帮我整理一下|再优化一下|再调整一下)/,
  /(给它|把它|改成|改到|删掉它|围绕它|按这个|按它|把这个|把这些|把那|把上面|把下面|对这|对那)/,
  /^\s*[1-9]\s*$/,
  /(选第一|选第二|选第三|选第1|选第2|选第3|按第一|按第二|按第三|这个计划|这个方案|这个建议|第一条|第一个方案)/,
];

/** Whether a text only makes sense after what was said before: 那劳动节呢, 改到周五, 第二个. */
export function isContextDependent(text: string): boolean {
  const trimmed = text.trim();
  if (endsInNe.test(trimmed)) return true;
  const rest = trimmed.replace(periods, '');
  return patterns.some(pattern => pattern.test(rest));
}
