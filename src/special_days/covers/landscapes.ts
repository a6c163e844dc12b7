/*
 * Ties the name of each landscape to the addresses of its two sizes. With `?url`, Vite gives an
 * import as an address and not as the content of the picture, so loading this module does not show
 * or decode anything. The imports meet in `landscapes`, whose keys then make up `LandscapeName`. A
 * new landscape needs a file in each of the two folders, two imports and one entry. The pairs are
 * matched by hand: all addresses are plain strings, so the type checker cannot notice a small
 * picture under the wrong name.
 */
import auroraSnowfield from '../../../assets/images/themes/landscape/aurora-snowfield.webp?url';
import clearingMistBlue from '../../../assets/images/themes/landscape/clearing-mist-blue.webp?url';
import cloudWaterJade from '../../../assets/images/themes/landscape/cloud-water-jade.webp?url';
import deepOceanBlue from '../../../assets/images/themes/landscape/deep-ocean-blue.webp?url';
import goldenGinkgo from '../../../assets/images/themes/landscape/golden-ginkgo.webp?url';
import inkBambooMist from '../../../assets/images/themes/landscape/ink-bamboo-mist.webp?url';
import islandMorning from '../../../assets/images/themes/landscape/island-morning.webp?url';
import mapleTwilight from '../../../assets/images/themes/landscape/maple-twilight.webp?url';
import mintBreeze from '../../../assets/images/themes/landscape/mint-breeze.webp?url';
import quietStarRiver from '../../../assets/images/themes/landscape/quiet-star-river.webp?url';
import sakuraLetter from '../../../assets/images/themes/landscape/sakura-letter.webp?url';
import auroraSnowfieldSmall from '../../../assets/images/themes/landscape/small/aurora-snowfield.webp?url';
import clearingMistBlueSmall from '../../../assets/images/themes/landscape/small/clearing-mist-blue.webp?url';
import cloudWaterJadeSmall from '../../../assets/images/themes/landscape/small/cloud-water-jade.webp?url';
import deepOceanBlueSmall from '../../../assets/images/themes/landscape/small/deep-ocean-blue.webp?url';
import goldenGinkgoSmall from '../../../assets/images/themes/landscape/small/golden-ginkgo.webp?url';
import inkBambooMistSmall from '../../../assets/images/themes/landscape/small/ink-bamboo-mist.webp?url';
import islandMorningSmall from '../../../assets/images/themes/landscape/small/island-morning.webp?url';
import mapleTwilightSmall from '../../../assets/images/themes/landscape/small/maple-twilight.webp?url';
import mintBreezeSmall from '../../../assets/images/themes/landscape/small/mint-breeze.webp?url';
import quietStarRiverSmall from '../../../assets/images/themes/landscape/small/quiet-star-river.webp?url';
import sakuraLetterSmall from '../../../assets/images/themes/landscape/small/sakura-letter.webp?url';
import twilightAmethystSmall from '../../../assets/images/themes/landscape/small/twilight-amethyst.webp?url';
import warmSandDawnSmall from '../../../assets/images/themes/landscape/small/warm-sand-dawn.webp?url';
import twilightAmethyst from '../../../assets/images/themes/landscape/twilight-amethyst.webp?url';
import warmSandDawn from '../../../assets/images/themes/landscape/warm-sand-dawn.webp?url';

/**
 * Both addresses are required, so an entry without its small picture does not compile. With 320
 * against 1920, the small one has a sixth of the width and, at equal proportions, a 36th of the
 * pixels.
 */
export interface Landscape {
  /** 1920 wide. */
  readonly address: string;
  /** 320 wide, for choosers. */
  readonly smallAddress: string;
}

/** The pictures of covers and image themes. They are fetched only where they are shown. */
export const landscapes = {
  'aurora-snowfield': { address: auroraSnowfield, smallAddress: auroraSnowfieldSmall },
  'clearing-mist-blue': { address: clearingMistBlue, smallAddress: clearingMistBlueSmall },
  'cloud-water-jade': { address: cloudWaterJade, smallAddress: cloudWaterJadeSmall },
  'deep-ocean-blue': { address: deepOceanBlue, smallAddress: deepOceanBlueSmall },
  'golden-ginkgo': { address: goldenGinkgo, smallAddress: goldenGinkgoSmall },
  'ink-bamboo-mist': { address: inkBambooMist, smallAddress: inkBambooMistSmall },
  'island-morning': { address: islandMorning, smallAddress: islandMorningSmall },
  'maple-twilight': { address: mapleTwilight, smallAddress: mapleTwilightSmall },
  'mint-breeze': { address: mintBreeze, smallAddress: mintBreezeSmall },
  'quiet-star-river': { address: quietStarRiver, smallAddress: quietStarRiverSmall },
  'sakura-letter': { address: sakuraLetter, smallAddress: sakuraLetterSmall },
  'twilight-amethyst': { address: twilightAmethyst, smallAddress: twilightAmethystSmall },
  'warm-sand-dawn': { address: warmSandDawn, smallAddress: warmSandDawnSmall },
} satisfies Readonly<Record<string, Landscape>>;

/**
 * Follows the keys above, so a new entry extends the type by itself. This rests on `satisfies`,
 * which checks the entries but keeps their literal keys; if `landscapes` were annotated as a
 * record with string keys, this would be plain `string` and a misspelt name would compile. The
 * names have hyphens, while the picture keys in `cover_presets.ts` have underscores:
 * `aurora-snowfield` here, `aurora_snowfield` there.
 */
export type LandscapeName = keyof typeof landscapes;
