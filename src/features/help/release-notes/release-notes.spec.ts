/*
 * Checks that the topmost section of the release notes belongs to the version in the settings, so
 * a new minor version without its own section fails here.
 */
import { TestBed } from '@angular/core/testing';
import { settings } from '../../../core/settings';
import { startStore } from '../../../data/testing/store';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import VrmReleaseNotesModal from './release-notes.modal';

it('begins with the running version, or users would read again what they know', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: VerimoModal, useValue: { nameBy() {} } }] });
  startStore();
  const fixture = TestBed.createComponent(VrmReleaseNotesModal);
  await fixture.whenStable();
  // The patch number is ignored: 3.7.2 expects the id release-3-7.
  const [major, minor] = settings.version.split('.');
  expect(fixture.nativeElement.querySelector('vrm-release').id).toBe(`release-${major}-${minor}`);
});
