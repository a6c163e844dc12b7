// node scripts/run.mjs install_pictures: installs what reads pictures now, not when a service is first started.
import { PicturePackages } from '../host/assistant/picture_packages.ts';
import { root } from './steps/run_tool.ts';

if (!(await new PicturePackages(root, {}).install())) {
  console.error('没有装好，需要网络。 (They could not be installed, which needs a network.)');
  process.exitCode = 1;
}
