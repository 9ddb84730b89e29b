/*
 * Renders a picture and a footer as release notes would use them, then checks the click on the
 * picture and the footer's text. The image viewer is replaced by a mock, so the test sees the
 * requested URL without opening anything.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ImageViewerService } from '../components/image-viewer';
import { VrmReleaseFooterComponent, VrmReleaseImageComponent } from './release';

/**
 * Gives the footer no URL, which is the case the last two checks are about.
 */
@Component({
  imports: [VrmReleaseFooterComponent, VrmReleaseImageComponent],
  template: `
    <vrm-release-image src="/new.png" caption="The new pass" />
    <vrm-release-footer />
  `,
})
class Notes {}

it('shows a picture on the whole screen, and without a URL shows only the support contact', async () => {
  const openImageWithUrl = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ImageViewerService, useValue: { openImageWithUrl } }] });
  const fixture = TestBed.createComponent(Notes);
  // The template must be rendered before its elements can be queried.
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  page.querySelector('button')!.click();
  expect(openImageWithUrl).toHaveBeenCalledWith('/new.png');
  expect(page.querySelector('img')!.alt).toBe('The new pass');
  expect(page.textContent).toContain('new features listed above, please contact');
  expect(page.textContent).not.toContain('official release notes');
});
