/** Actions that only a language model can do. Rules do all others. */
export const needsModel: ReadonlySet<string> = new Set(['plan', 'split_todo', 'generate_checklist']);

export const needsModelText =
  '我现在还不会排计划和拆解步骤。要记下的事可以直接说，比如“明天下午3点复习数学”。';
