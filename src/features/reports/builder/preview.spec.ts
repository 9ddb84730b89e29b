/*
 * Runs a whole template through `previewOf` and looks for column titles in the blocks that come
 * back, without drawing them in a component.
 */
import { stateConfigOf } from '../../../core/states/state-configs';
import { FacilityTime } from '../../../core/time/facility-time';
import { ResidentReportVM } from '../template/resident-report-vm';
import { previewOf } from './preview-source';

it('the preview of every report and section can be drawn, with its columns', async () => {
  const [ft, stateConfig] = [new FacilityTime('America/Los_Angeles'), stateConfigOf('US-CA')];
  const { configs } = new ResidentReportVM({ ft, stateConfig });
  // Calls itself for the sections of sections, and sets the flags in place on the objects in
  // `configs`. Without this, inactive reports would be filtered out and their columns never tried.
  const switchOn = (all: typeof configs = []) =>
    all.forEach((config) => {
      config.isActive = true;
      switchOn(config.subReports);
    });
  switchOn(configs);
  const text = JSON.stringify(await previewOf(configs, ft, stateConfig));
  for (const title of [
    'SCHEDULED FOR',
    'SYSTOLIC',
    'OUTINGS SUMMARY',
    'WITNESSED CNT.',
    'EXP DATE',
    'MEMBER ID',
    'GIVEN AT',
  ])
    expect(text.toUpperCase()).toContain(title);
  expect(text).not.toContain("don't have permission");
});
