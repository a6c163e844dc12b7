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

test('what leaves no doubt is done as it was said', async () => {
  const others: string[] = [];
  for (const conversation of readConversations('certain.jsonl')) {
    const turns = await playConversation(conversation);
    others.push(...turns.flatMap(({ outcome, line }) => (outcome === 'right' ? [] : line)));
  }
  expect(others).toEqual([]);
});
