/*
 * Loads the gallery named in the request, turns its images into photos and shows them in a
 * carousel. `current` follows the carousel and decides which photo is in view and which caption
 * stands below; a tap on a photo hides or shows the controls.
 */
import { Carousel, gallery_name2text, isOn, loadGallery, Nothing, Page, photosOf, Zoomable } from 'app'
import { nextTick } from 'vue'

type Photo = Awaited<ReturnType<typeof photosOf>>[number]

/** The photos of one gallery of the shop, one at a time on black. */
export default class GalleryPage extends Page<'alias'> {
  photos: Photo[] = []
  isEmpty = false
  current = 0
  hasControls = true

  override async onShown() {
    const { alias = '' } = this.request
    const gallery = await this.load(loadGallery(alias))
    this.photos = gallery ? await this.live(photosOf(alias, gallery)) : []
    this.isEmpty = !this.photos.length
    // The carousel exists only once the new photos are drawn, so the focus has to wait for that.
    // An empty gallery has no track, hence the `?.`.
    await this.live(nextTick())
    document.querySelector<HTMLElement>('#gallery .carousel-track')?.focus({ preventScroll: true })
  }

  toggleControls() {
    this.hasControls = !this.hasControls
  }

  moved(index: number) {
    this.current = index
  }

  caption(index: number) {
    // The caption is also drawn while there are no photos yet, so the index may point at nothing.
    return isOn('nomi_gallery') && this.photos[index] ? gallery_name2text(this.photos[index].src) : ''
  }

  photo(index: number) {
    return (
      <Zoomable
        src={this.photos[index].shown}
        alt={this.caption(index)}
        inView={index === this.current}
        onTap={this.toggleControls}
      />
    )
  }

  content() {
    if (this.isEmpty) return <Nothing />
    return (
      <div id="gallery" class={{ bare: !this.hasControls }}>
        <Carousel count={this.photos.length} slideMs={200} lazy marks="count" panel={this.photo} onMoved={this.moved} />
        <p id="gallery_testo" class="picture-caption" aria-live="polite">
          {this.caption(this.current)}
        </p>
      </div>
    )
  }
}
