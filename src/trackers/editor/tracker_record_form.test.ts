/*
 * Drives TrackerRecordFormState directly, without rendering, on services started anew for each
 * test over a test device. Every test begins with one stored 跑步 record and its item, whose unit,
 * type and look a form can inherit. Typed text is kept as a draft in those services, so a second
 * openForm call stands for reopening the form: its left property tells what is offered, and goOn
 * takes it up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { TrackerRecordFormState, type TrackerRecordInput } from './tracker_record_form.ts';

let device: TestDevice;
let services: Services;
let trackers: RecordManager;

/**
 * The two looks differ in icon as well as colour, so comparing the icon alone tells whether a look
 * came from the item or from a choice in the form.
 */
const running = { iconCodePoint: 0xe1dc, colorValue: 0xff00897b };
const blue = { iconCodePoint: 0xe4dc, colorValue: 0xff2196f3 };

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  trackers = services.get(recordManagerKey);
  await record('跑步', { type: '户外跑', value: '5', unit: '公里' });
  await trackers.changeCategory('跑步', item => item.copyWith(running));
});
afterEach(() => device.dispose());

/**
 * The given fields are spread last, so a caller can replace even the time, which is otherwise that
 * of the device clock.
 */
function record(name: string, fields: Partial<TrackerRecord> = {}): Promise<TrackerRecord> {
  return trackers.createRecord(new TrackerRecord({ name, ...recordTimeOf(device.clock.now), ...fields }));
}

function openForm(input?: TrackerRecordInput): TrackerRecordFormState {
  return new TrackerRecordFormState(services, input);
}

const shown = ({ texts, item, isInherited, isNameFixed }: TrackerRecordFormState) => ({
  unit: texts.unit,
  look: item.look.iconCodePoint,
  types: item.types,
  isInherited,
  isNameFixed,
});

test('a known name brings its unit and look, and takes them along when it becomes another', async () => {
  const form = openForm();
  // Chosen before any name is there. This look has to give way to that of 跑步 and come back when
  // the name becomes an unknown one.
  form.choose(item => item.setLook(blue));
  const none = { unit: '', look: blue.iconCodePoint, types: [], isInherited: false, isNameFixed: false };
  const known = {
    unit: '公里',
    look: running.iconCodePoint,
    types: ['户外跑'],
    isInherited: true,
    isNameFixed: false,
  };

  // The flag says that an input method is still composing, so followName is skipped and nothing is
  // inherited, although the text already equals a known name.
  form.setTexts({ name: '跑步' }, true);
  expect(shown(form)).toEqual(none);
  form.setTexts({ name: '跑步' });
  expect(shown(form)).toEqual(known);
  // The unit 公里 came with the former name and equals unitOfItem, so it is dropped with that name.
  // Had it been kept, the new item would be stored with 30 公里.
  form.setTexts({ name: '跑步机', value: '30' });
  expect(shown(form)).toEqual(none);
  expect(await form.save()).toBe(true);
  expect(trackers.recordsOfName('跑步机')).toMatchObject([{ value: '30', unit: '' }]);
  expect([trackers.categoryByName('跑步机'), trackers.categoryByName('跑步')]).toMatchObject([blue, running]);
});

test('an amount is stored as the number that it is, and what is none is refused', async () => {
  const sales = openForm();
  sales.setTexts({ name: '营业额', value: '1200元' });
  expect(await sales.save()).toBe(true);
  const next = openForm();
  // The first has neither a digit nor a numeral that isSound looks for. The other two consist of
  // digits and points alone, so they count as slips rather than as another way of writing an
  // amount.
  for (const value of ['很多', '65。2', '65..2']) {
    next.setTexts({ name: '营业额', value });
    expect([await next.save(), next.valueError]).toEqual([false, '请输入有效数值']);
  }
  // By now the first save has made the item with the unit 元, so this record inherits it: 1.2万 is
  // stored as 12000 with 元.
  next.setTexts({ value: '1.2万' });
  expect([await next.save(), next.valueError]).toEqual([true, '']);
  const stored = trackers.recordsOfName('营业额').map(({ value, unit }) => value + unit);
  // Sorting compares character by character: after the common 1200, the digit 0 comes before 元,
  // which puts 12000元 first.
  expect(stored.sort()).toEqual(['12000元', '1200元']);
});

// Each value has a digit or a numeral and also a character other than digits, spaces, points and
// commas. That lets isSound accept it even where no plain number can be read from it.
test.each(['23:30', '２３：３０', '7小时30分', '7 小时 30 分', '5\'30"', '七点半', '120/80/60'])(
  '%s is kept as it was typed',
  async value => {
    const form = openForm();
    form.setTexts({ name: '睡觉', value });
    expect(await form.save()).toBe(true);
    expect(trackers.recordsOfName('睡觉')).toMatchObject([{ value }]);
  },
);

test('a unit that was typed stays with any name', () => {
  const form = openForm();
  // Typing a unit sets unitOfItem to null. From then on followName takes 米 for the user's own and
  // leaves it alone, whether the next name is known or not.
  form.setTexts({ unit: '米' });
  form.setTexts({ name: '跑步' });
  form.setTexts({ name: '跑步机' });
  expect(form.texts.unit).toBe('米');
});

// The lock hides the item's unit and types from the form, while store still adds the unit to a
// record that has a value. Opening with isUnlocked shows both.
test('of a locked item only name and look are shown, and its unit is meant all the same', async () => {
  await trackers.changeCategory('跑步', item => item.copyWith({ isLock: true }));
  const form = openForm({ name: '跑步' });
  expect(shown(form)).toMatchObject({ unit: '', look: running.iconCodePoint, types: [] });
  expect(shown(openForm({ name: '跑步', isUnlocked: true }))).toMatchObject({
    unit: '公里',
    types: ['户外跑'],
  });
  // The value is needed here, as store fills in the hidden unit just for a record whose value is
  // not empty.
  form.setTexts({ value: '6' });
  await form.save();
  expect(trackers.recordsOfName('跑步').map(({ unit }) => unit)).toEqual(['公里', '公里']);
});

test('a save that fails leaves the form as it was, and none stores anything twice', async () => {
  const groups = services.get(recordGroupsKey);
  const group = await groups.createGroup('周末', 0xff2196f3);
  // The group is deleted before the form opens with it, so the saved item has to end up with an
  // empty groupUuid instead of one that points nowhere.
  await groups.deleteGroup(group);
  const form = openForm({ groupUuid: group });
  expect(await form.save()).toBe(false);
  expect(form.nameError).toBe('请输入名称');

  // The line break becomes a space and the outer spaces go, so the name is stored as 喝水 记录.
  form.setTexts({ name: ' 喝水\n记录 ' });
  form.choose(item => item.setTag('健康'));
  // Fails just the next call of change, which is where store writes the item and the record
  // together. The form must still hold its text afterwards, so that the same save can be tried
  // again.
  const change = vi.spyOn(trackers, 'change').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  expect(await form.save()).toBe(false);
  expect(form.hasUnsavedText).toBe(true);
  change.mockRestore();

  // Both calls start before either has ended. The first one stores, the second is turned away, and
  // so is the later call on the form that is already saved.
  expect(await Promise.all([form.save(), form.save()])).toEqual([true, false]);
  expect(await form.save()).toBe(false);
  expect(trackers.recordsOfName('喝水 记录')).toHaveLength(1);
  const item = trackers.categoryByName('喝水 记录');
  expect([trackers.tagNameOf(item), item.groupUuid]).toEqual(['健康', '']);
});

test('an edit writes what was changed, and a record that is gone is written anew, its item too', async () => {
  const opened = await record('跑步', { value: '7', unit: '公里' });
  const form = openForm({ record: opened });
  // Changes the stored description behind the open form, which still has the empty one from when
  // it was opened. The save must keep both texts: what was stored meanwhile comes first, then what
  // was typed.
  await trackers.updateRecord(opened.id, stored => stored.copyWith({ desc: '滨江' }));
  form.setTexts({ value: '8', desc: '膝盖疼' });
  await form.save();
  expect(trackers.findRecordById(opened.id)).toMatchObject({ value: '8', desc: '滨江\n膝盖疼' });

  const late = openForm({ record: opened });
  late.setTexts({ value: '9' });
  // With the record gone, updateRecord finds nothing and store creates a record from the full
  // texts. That is why 公里 is there again, although only the value was changed.
  await trackers.deleteItem('跑步');
  expect(await late.save()).toBe(true);
  expect(trackers.recordsOfName('跑步')).toMatchObject([{ value: '9', unit: '公里' }]);
  expect(trackers.categoryByName('跑步')).toMatchObject(running);
});

test.each<{ title: string; input: (opened: TrackerRecord) => TrackerRecordInput }>([
  { title: 'of one of its records', input: opened => ({ record: opened }) },
  { title: 'of a new record', input: () => ({ name: '跑步', type: '户外跑', isUnlocked: true }) },
])('a locked item that is deleted while the form $title is open comes back locked', async ({ input }) => {
  await trackers.setCategoryTag('跑步', '健康');
  const secret = { isLock: true, isStar: true, ...running };
  // The tag is set before this call, so the returned item carries the tagUuid that the restored
  // item must have.
  const { tagUuid } = await trackers.changeCategory('跑步', item => item.copyWith(secret));
  const given = input(await record('跑步'));
  const form = openForm(given);
  await trackers.deleteItem('跑步');

  form.setTexts({ desc: '滨江' });
  // A draft is withheld as long as the form's own item is locked. Deleting the stored item must
  // not lift that, or the typed text would be offered without a key.
  expect(openForm(given).left?.offered).toBeNull();
  // Clearing must not make the form forget the item it was opened with, since the save below still
  // has to restore its lock, star, look and tag.
  form.clear();
  form.setTexts({ value: '9' });
  expect(await form.save()).toBe(true);
  expect(trackers.categoryByName('跑步')).toMatchObject({ ...secret, tagUuid });
});

test('what was typed and not saved comes back, except for locked items', async () => {
  openForm().setTexts({ name: '跑步', value: '3' });
  const form = openForm();
  expect([form.left?.offered, form.texts.name]).toEqual(['跑步', '']);
  // The draft holds an empty unit, because 公里 was not typed. Taking the draft up sets the name,
  // and the name brings the unit back.
  expect(goOn(form).texts).toMatchObject({ name: '跑步', value: '3', unit: '公里' });
  form.clear();
  expect([form.hasUnsavedText, openForm().left?.offered]).toEqual([false, null]);

  await trackers.changeCategory('跑步', item => item.copyWith({ isLock: true }));
  openForm().setTexts({ name: '跑步', value: '3' });
  expect(openForm().left?.offered).toBeNull();
});

test('what was typed into a template is found again, whole', async () => {
  const template = { name: '体重记录', unit: 'kg', ...blue };
  // The draft of a new record holds all its texts, not just the changed value, so name and unit
  // come back with the 70.
  openForm(template).setTexts({ value: '70' });
  const weight = goOn(openForm(template));
  expect(weight.texts).toMatchObject({ name: '体重记录', value: '70', unit: 'kg' });
  await weight.save();
  expect(openForm(template).left?.offered).toBeNull();
});

test('a template fills a new item, and changes no known one', () => {
  const form = openForm();
  form.setTexts({ name: '跑步' });
  // The name typed before has brought 公里 along. The template names its unit itself, so it counts
  // as chosen and is replaced by kg with the next template.
  form.takeTemplate({ name: '跑步记录', type: '', unit: '公里', ...blue });
  expect(form.texts).toMatchObject({ name: '跑步记录', unit: '公里' });
  form.takeTemplate({ name: '体重记录', type: '', unit: 'kg', ...blue });
  expect([form.item.look, form.item.isCheckIn, form.texts.unit]).toMatchObject([blue, false, 'kg']);
  // This name belongs to a known item, so its own look and mode stand against the blue look and
  // the empty unit of the template.
  form.takeTemplate({ name: '跑步', type: '', unit: '', ...blue });
  expect([form.item.look, form.item.isCheckIn]).toMatchObject([running, false]);
});

test('a record that is only proposed goes back to who has made it, and leaves what was typed elsewhere', async () => {
  openForm().setTexts({ name: '游泳', value: '800' });
  const keep = vi.fn();
  const form = openForm({ name: '跑步', value: '6', unit: '公里', keep });
  // Without keep, opening with a known name would fix it. A proposal leaves it open, so the name
  // can be corrected before it is handed back.
  expect(form.isNameFixed).toBe(false);
  form.setTexts({ name: '骑行', desc: ' 沿江 ' });
  expect(await form.save()).toBe(true);
  expect(keep).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ name: '骑行', value: '6', desc: '沿江' }),
  );
  expect(trackers.hasRecordsOrCategory('骑行')).toBe(false);
  // A proposal has no draft kind, so saving it leaves the draft of the ordinary new form in place.
  expect(goOn(openForm()).texts).toMatchObject({ name: '游泳', value: '800' });
});
