/*
 * Plays written conversations against the app's real services on a test device and judges what
 * each turn did. A turn is measured by comparing the stored data before and after it, together
 * with the new messages and the questions of dialogs. What one turn proposed is kept, because a
 * press in the next turn is expected to carry out just that. The order within a turn matters: take
 * the first snapshot, act, confirm if needed, and only then read texts and changes.
 */
import { createTestDevice } from '../../host/testing/test_device.ts';
import { currentChatSession } from '../../src/ai/conversation/current_session.ts';
import { RuledSkills } from '../../src/ai/rules/ruled_skills.ts';
import { skillsKey } from '../../src/ai_client/skills.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import { Services } from '../../src/app_state/services.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { presenterKey } from '../../src/ui_common/dialogs/presenter.ts';
import { confirmShown, press, proposalsOf, spoken, textOf } from './answers.ts';
import type { Changes, Conversation, Expected, Outcome } from './conversation.ts';
import { type Actual, judge } from './judge.ts';
import { layItems } from './lay_items.ts';
import { PlayedModel } from './played_model.ts';
import { changesBetween, stored } from './stored_data.ts';

export interface PlayedTurn {
  readonly outcome: Outcome;
  /** What was said, what came of it, and behind ⟂ what was expected. */
  readonly line: string;
  /** How many characters a language model had to read for this turn. */
  readonly prompts: number;
}

/**
 * Plays a conversation on the whole app without a window. There is no language model, unless a turn has answers of one.
 */
export async function playConversation(conversation: Conversation): Promise<readonly PlayedTurn[]> {
  // A conversation without written model answers needs no model server, so none is started.
  if (conversation.turns.every(({ model }) => model === undefined)) return playTurns(conversation);
  await using model = await PlayedModel.start();
  // The model lives until the last turn is played.
  const played = await playTurns(conversation, model);
  return played;
}

async function playTurns(
  { id, group, now, items, turns }: Conversation,
  model?: PlayedModel,
): Promise<readonly PlayedTurn[]> {
  const start = DateTime.parse(now);
  if (!start) throw new Error(`${id}: ${now}`);
  // The device is disposed of when this function ends, also when a turn throws.
  await using device = await createTestDevice({ now: start });
  const own = await startServices(device);
  // With a played model, the skills are replaced by RuledSkills in front of that model. Everything
  // below must use services and not own, or it would miss the replacement.
  const services = model ? new Services(own).provide(skillsKey, new RuledSkills(own, model)) : own;
  await layItems(services, items);
  const chat = currentChatSession(services);
  const questions = turnAwayFromDialogs(services);

  const played: PlayedTurn[] = [];
  let proposed: Changes = {};
  for (const turn of turns) {
    // A change that was shown first is as good as a right one here, and the first turn has nothing
    // before it that could have failed.
    const last = played.at(-1)?.outcome.replace('shown first', 'right') ?? 'right';
    const name = `${group} ${id}.${played.length + 1} ${turn.say ?? '[press]'}`;
    // Until a wrong proposal is put right, nobody presses its button.
    if (last === 'not reached' || (turn.press && last !== 'right')) {
      // This carries on: once a turn is not reached, the later ones are not reached either. A
      // wrong turn alone stops only a press, so a following sentence may still put it right.
      played.push({ outcome: 'not reached', line: name, prompts: 0 });
      continue;
    }
    device.clock.advance(10_000);
    const before = stored(services);
    model?.beginTurn(turn.model);
    // Keeps the list as it was. newRows compares message objects with it, so it relies on
    // chat.messages becoming another array when messages arrive, and a message replaced by a new
    // object counts as new.
    const shown = chat.messages;
    if (turn.press) await press(services, chat);
    else await chat.submit(turn.say ?? '');
    const newRows = () => chat.messages.filter(message => !message.isUser && !shown.includes(message));
    // A press is expected to do what the last turn proposed, unless the turn names its own
    // changed, which overrides it.
    const wanted = turn.press ? [{ changed: proposed, ...turn }] : [turn, ...(turn.or ?? [])];
    const isAtOnce = Object.keys(changesBetween(before, stored(services))).length > 0;
    const isToChange = wanted.some(({ changed = {} }) => Object.keys(changed).length > 0);
    // Confirms only if nothing has changed yet although a change is wanted. confirmShown has
    // effects, so it must stay last in this condition.
    const isShownFirst = !isAtOnce && isToChange && (await confirmShown(services, chat, newRows()));
    // Read after the confirmation, so that its messages count as well. The splice empties the very
    // array that the dialog listener fills, so no question is counted again in the next turn.
    const texts = [...newRows().map(({ content }) => textOf(services, content)), ...questions.splice(0)];
    const actual = {
      changed: changesBetween(before, stored(services)),
      proposed: turn.press ? {} : proposalsOf(services, newRows()),
      answer: spoken(texts.join('\n')),
    };
    // Kept for a press in the next turn. A press itself leaves an empty proposal behind.
    ({ proposed } = actual);
    const outcome = judge(actual, wanted);
    played.push({
      outcome: isShownFirst && outcome === 'right' ? 'shown first' : outcome,
      prompts: model?.charactersRead ?? 0,
      line: `${name} → ${seenText(actual)} ⟂ ${wishText(wanted)}`,
    });
  }
  return played;
}

const longestAnswer = 160;

/**
 * Empty groups are left out and white space is folded, so that the report stays on one line. The
 * cut at longestAnswer affects this report and not the judging.
 */
function seenText({ changed, proposed, answer }: Actual): string {
  return [
    ...(Object.keys(changed).length > 0 ? [`changed ${JSON.stringify(changed)}`] : []),
    ...(Object.keys(proposed).length > 0 ? [`proposed ${JSON.stringify(proposed)}`] : []),
    answer.replace(/\s+/g, ' ').slice(0, longestAnswer),
  ].join(' | ');
}

/**
 * Shows the first accepted outcome, not the alternatives. JSON.stringify drops the parts that are
 * undefined.
 */
function wishText([first = {}]: readonly Expected[]): string {
  const { changed, proposed, answer } = first;
  return JSON.stringify({ changed, proposed, answer });
}

/** Closes each dialog, and gives what they ask. */
function turnAwayFromDialogs(services: Services): string[] {
  const questions: string[] = [];
  const presenter = services.get(presenterKey);
  presenter.listen(() => {
    const layer = presenter.layers.find(({ open }) => open);
    if (!layer) return;
    if ('question' in layer.content) questions.push(layer.content.question.message ?? '');
    // Dismissing waits for a microtask, so the layer is not closed while the presenter is still
    // calling its listeners.
    queueMicrotask(() => layer.dismiss());
  });
  return questions;
}
