import clear from '../../../assets/sounds/reminder/clear.wav?url';
import usual from '../../../assets/sounds/reminder/default.wav?url';
import gentle from '../../../assets/sounds/reminder/gentle.wav?url';
import urgent from '../../../assets/sounds/reminder/urgent.wav?url';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { SoundSource } from '../../app_state/sounds.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { AppFiles, PickedFile } from '../../platform/files.ts';
import { validateWavSound } from './wav_sound.ts';

export const reminderSoundsKey = new ServiceKey<ReminderSounds>('reminderSounds');

/** The folder of the user's own sounds, in the support folder. */
const soundsFolder = 'Sounds';
const soundFileName = /^[a-zA-Z0-9_-]+\.wav$/;
const mostBytes = 8 * 1024 * 1024;
const tones = new Map(Object.entries({ default: usual, gentle, clear, urgent }));

/** The sound that the user has chosen for reminders, as the device can play it. */
export class ReminderSounds {
  /** Whether the default tone takes the place of the user's own sound, which cannot be played. */
  readonly soundFallback = new ValueNotifier(false);
  private playableFile: string | null = null;

  constructor(
    private readonly settings: Pick<AppSettings, 'reminderSound' | 'reminderCustomFile' | 'change'>,
    private readonly files: Pick<AppFiles, 'read' | 'write' | 'list' | 'remove'>,
  ) {}

  /** The sound as a plan names it; null for silence. */
  async prepareReminderSound(): Promise<string | null> {
    const { reminderSound, reminderCustomFile } = this.settings;
    let sound = reminderSound === 'none' ? null : reminderSound;
    let isPlayable = true;
    if (sound === 'custom') {
      isPlayable = await this.isPlayable(reminderCustomFile);
      sound = isPlayable ? reminderCustomFile : 'default';
    }
    this.soundFallback.value = !isPlayable;
    return sound;
  }

  /** The same sound for this window to play. */
  async readReminderSound(): Promise<SoundSource | null> {
    const sound = await this.prepareReminderSound();
    if (sound === null) return null;
    return tones.get(sound) ?? (await this.files.read('support', `${soundsFolder}/${sound}`));
  }

  /** Makes a sound of the user's the one that rings. Fails with a text for them when it cannot. */
  async storeCustomRingtone({ name, bytes }: Pick<PickedFile, 'name' | 'bytes'>): Promise<void> {
    if (bytes.length > mostBytes) throw new FormatError('文件不能超过 8 MB');
    validateWavSound(bytes);
    const file = `${crypto.randomUUID()}.wav`;
    await this.removeFormer();
    await this.files.write('support', `${soundsFolder}/${file}`, bytes);
    this.settings.change({ reminderSound: 'custom', reminderCustomName: name, reminderCustomFile: file });
  }

  /** Removes former sounds, but not the one that rings until the choice is stored. */
  private async removeFormer(): Promise<void> {
    const { reminderCustomFile } = this.settings;
    for (const file of await this.files.list('support', soundsFolder)) {
      if (file !== reminderCustomFile) await this.files.remove('support', `${soundsFolder}/${file}`);
    }
  }

  private async isPlayable(file: string | null): Promise<boolean> {
    try {
      if (!file || !soundFileName.test(file)) throw new FormatError('无效的铃声文件');
      // A file that was checked before never changes, but it may be gone.
      const isKnown = file === this.playableFile;
      if (isKnown && (await this.files.list('support', soundsFolder)).includes(file)) return true;
      const bytes = await this.files.read('support', `${soundsFolder}/${file}`);
      if (!bytes) throw new FormatError('无效的铃声文件');
      validateWavSound(bytes);
      this.playableFile = file;
      return true;
    } catch (error) {
      console.warn('Reminder sound fallback:', error);
      return false;
    }
  }
}
