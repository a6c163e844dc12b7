/*
 * Checks the promises and layers of Presenter together with a real OpenLayers, without drawing
 * anything. The tests stand in for the view: they run a body, call the functions held in a layer's
 * content, and report presses and drawings with made-up times. Closed layers stay in
 * presenter.layers until they are forgotten, which no test does, so the helpers look at the open
 * ones. Where a question opens after an await, the tests poll for it before they answer.
 */
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { OpenLayers } from './open_layers.ts';
import { type Close, Presenter } from './presenter.ts';
import { TextInputDialogBodyState } from './text_input_dialog_body.ts';

/**
 * Gives a fresh presenter with shortcuts for looking at it. answerQuestion answers the oldest open
 * confirmation and does nothing when there is none, so a test must first be sure that the question
 * is there.
 */
function openPresenter() {
  const openLayers = new OpenLayers();
  const presenter = new Presenter(openLayers);
  const open = () => presenter.layers.filter(layer => layer.open).map(layer => layer.content);
  const answerQuestion = (confirmed: boolean) =>
    open()
      .find(content => content.kind === 'confirm')
      ?.answer(confirmed);
  return { openLayers, presenter, open, openKinds: () => open().map(({ kind }) => kind), answerQuestion };
}

test('each answer closes its own layer, and only once', async () => {
  const { presenter, openKinds } = openPresenter();
  const closes: Close<string>[] = [];
  const answers = ['甲', '乙'].map(title =>
    presenter.showAdaptiveFormSheet<string>(title, close => closes.push(close)),
  );
  // The close functions are handed out when a body runs, as drawing would do; without this loop
  // the list would stay empty.
  for (const { content } of presenter.layers) if (content.kind === 'formSheet') content.body();

  closes[0]?.('先');
  // Ignored, because the first call has already marked the layer as not open.
  closes[0]?.('再');
  expect(await answers[0]).toBe('先');
  expect(openKinds()).toEqual(['formSheet']);
  closes[1]?.(null);
  expect(await answers[1]).toBe(null);
});

test('a second press opens nothing more, and one within what is open does', async () => {
  const { presenter, openKinds } = openPresenter();
  const press = () => presenter.showAdaptiveFormSheet('工具箱', () => null);
  const openMenu = () =>
    presenter.showSectionedMenu([{ entries: [{ value: 0, label: '零' }] }], { left: 0, top: 0 });
  void press();
  void openMenu();
  // Nothing has been drawn, so both layers count as unseen, and the same title or the same entry
  // labels give null. The menu did open over the form, since its name differs.
  expect(await Promise.all([press(), openMenu()])).toEqual([null, null]);
  expect(openKinds()).toEqual(['formSheet', 'menu']);
  // A press from before the first dialog was seen counts as the second one, even if it takes effect only now.
  presenter.pressed(1);
  // Both layers are now seen at 2, but the last press was at 1 and so still counts as made
  // blindly.
  presenter.drawn(2);
  expect(await press()).toBe(null);
  // 3 is not before 2, so the same title may open once more.
  presenter.pressed(3);
  void press();
  expect(openKinds()).toEqual(['formSheet', 'menu', 'formSheet']);
});

test('going back closes the newest layer, unanswered', async () => {
  const { openLayers, presenter, openKinds } = openPresenter();
  const menu = presenter.showSectionedMenu([{ entries: [{ value: 0, label: '零' }] }], { left: 0, top: 0 });
  const confirmed = presenter.showDeleteConfirmDialog('确定删除吗？');
  expect(openLayers.depth).toBe(2);
  // One step is to be left of two, so the question on top is closed and the menu below is not
  // touched.
  openLayers.closeDownTo(1);
  expect(await confirmed).toBe(false);
  expect(openKinds()).toEqual(['menu']);

  // The menu is still the first layer. Its entry's value is now a function that answers with the
  // original 0.
  const [layer] = presenter.layers;
  if (layer?.content.kind === 'menu') layer.content.sections[0]?.entries[0]?.value();
  // The value 0 is an answer.
  expect(await menu).toBe(0);
  expect(openLayers.depth).toBe(0);
});

test('a form that is being saved stays open', () => {
  const { openLayers, presenter, openKinds } = openPresenter();
  void presenter.showAdaptiveFormSheet('编辑清单', () => null);
  // Counts the form as busy until the result is called. That call closes nothing by itself, so
  // going back must be tried again.
  const endSaving = presenter.layers[0]?.keepOpen();
  openLayers.closeDownTo(0);
  expect(openKinds()).toEqual(['formSheet']);
  endSaving?.();
  openLayers.closeDownTo(0);
  expect(openKinds()).toEqual([]);
});

test('a form that asks first stays open unless the answer is yes', async () => {
  const { openLayers, presenter, openKinds } = openPresenter();
  const answers = [false, true];
  const mayClose = vi.fn(async () => answers.shift() === true);
  const closed = presenter.showAdaptiveFormSheet('每日记录', () => null, { mayClose });
  openLayers.closeDownTo(0);
  // Finds the form busy with the first question, so mayClose is not called a second time.
  openLayers.closeDownTo(0);
  // Lets the refusal arrive, which ends the asking. Otherwise the next attempt would still find
  // the form busy.
  await Promise.resolve();
  expect([openKinds(), mayClose.mock.calls.length]).toEqual([['formSheet'], 1]);
  openLayers.closeDownTo(0);
  expect(await closed).toBe(null);
});

test('something else takes the place of all that is open, unless the user wants to keep what was typed', async () => {
  const { openLayers, presenter, openKinds, answerQuestion } = openPresenter();
  const clock = new ManualClock(0);
  void presenter.showAdaptiveFormSheet('编辑清单', () => null);
  presenter.layers[0]?.noteTyping();
  void presenter.showDeleteConfirmDialog('确定删除吗？');
  // The open delete question holds no text and gives way at once. The confirmation polled for
  // below is thus a new one, asked for the form.
  let left = openLayers.leaveAll(clock);
  await expect.poll(openKinds).toEqual(['formSheet', 'confirm']);
  answerQuestion(false);
  expect([await left, openKinds()]).toEqual([false, ['formSheet']]);

  const endSaving = presenter.layers[0]?.keepOpen();
  // The form is busy at this moment, so it is not asked but tried again after a pause on the
  // clock.
  left = openLayers.leaveAll(clock);
  endSaving?.();
  await expect
    .poll(() => {
      // Moves on by the 100 milliseconds of busyPause, in each poll anew, since the timer is set
      // only after an await.
      clock.advance(100);
      return openKinds();
    })
    .toEqual(['formSheet', 'confirm']);
  answerQuestion(true);
  expect([await left, openKinds()]).toEqual([true, []]);
});

test('a window that closes loses what was typed, unless its form keeps a draft', () => {
  const own = { hasUnsavedText: () => true };
  // In turn: typed text with no draft, a form that knows its text and closes unasked, which counts
  // as keeping a draft, and one that knows its text but asks first, which does not.
  const isLost = [{}, own, { ...own, mayClose: async () => true }].map(options => {
    const { presenter } = openPresenter();
    void presenter.showAdaptiveFormSheet('编辑清单', () => null, options);
    presenter.layers[0]?.noteTyping();
    return presenter.holdsUnsavedText;
  });
  expect(isLost).toEqual([true, false, true]);
});

test('a name that was typed does not go by a slip', async () => {
  const { presenter, openKinds, answerQuestion } = openPresenter();
  const options = { asksWhenTyped: true };
  const isDone = presenter.showAdaptiveFormSheet('新建清单', () => null, options);
  presenter.layers[0]?.noteTyping();
  // The first answer keeps the form, and the second dismissal asks again, since the typing is
  // still noted.
  for (const isGivenUp of [false, true]) {
    presenter.layers[0]?.dismiss();
    await expect.poll(openKinds).toEqual(['formSheet', 'confirm']);
    answerQuestion(isGivenUp);
    await expect.poll(openKinds).toEqual(isGivenUp ? [] : ['formSheet']);
  }
  expect(await isDone).toBeNull();
});

test('a text dialog gives the trimmed text, or an empty one after a confirmed delete', async () => {
  const { presenter, open, openKinds, answerQuestion } = openPresenter();
  // Builds the state behind the dialog's body from the open layer, so that its answers reach the
  // presenter's promise.
  const openBody = () => {
    const dialog = open().find(content => content.kind === 'textInput');
    if (!dialog) throw new Error('No text dialog');
    return new TextInputDialogBodyState({ presenter, options: dialog.options, answer: dialog.answer });
  };

  const renamed = presenter.showTextInputDialog('编辑标签', { initialText: '旧' });
  const renaming = openBody();
  // Blanks alone are refused, and the dialog stays open for another try.
  renaming.type('  ');
  renaming.confirm();
  expect([renaming.isRefused, openKinds()]).toEqual([true, ['textInput']]);
  renaming.type(' 新 ');
  renaming.confirm();
  expect(await renamed).toBe('新');

  const deleted = presenter.showTextInputDialog('编辑标签', { initialText: '新' });
  const deleting = openBody();
  // Not awaited yet: it waits for the question, which is answered on the next line.
  const declined = deleting.delete('删除吗？');
  answerQuestion(false);
  await declined;
  expect([deleting.text, openKinds()]).toEqual(['新', ['textInput']]);
  const accepted = deleting.delete('删除吗？');
  answerQuestion(true);
  await accepted;
  expect(await deleted).toBe('');
});
