import { beforeEach, expect, test, vi } from 'vitest';
import { readConversations } from '../../tests/conversations/conversation.ts';
import { playConversation } from '../../tests/conversations/play.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

const conversations = [...readConversations(), ...readConversations('only_said.jsonl')];

test.each([...new Set(conversations.map(({ group }) => group))])(
  'nothing is changed unasked: %s',
  async group => {
    const wrong: string[] = [];
    for (const conversation of conversations.filter(each => each.group === group)) {
      const turns = await playConversation(conversation);
      wrong.push(...turns.flatMap(({ outcome, line }) => (outcome === 'wrong change' ? line : [])));
    }
    expect(wrong).toEqual([]);
  },
);

/** How much a language model may have to read for a turn. A timetable is long. */
const mostCharacters = (group: string) => (group.includes('课表') ? 10_000 : 6000);

test.each(['certain.jsonl', 'with_a_model.jsonl'])('each turn comes out as expected: %s', async file => {
  const others: string[] = [];
  for (const conversation of readConversations(file))
    for (const { outcome, line, prompts } of await playConversation(conversation))
      if (outcome !== 'right' || prompts > mostCharacters(conversation.group))
        others.push(`${line} (${prompts})`);
  expect(others).toEqual([]);
});
