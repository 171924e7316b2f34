import type { IconOptions, Map as LeafletMap, Marker } from 'leaflet'
import { defineComponent, onBeforeUnmount, onMounted, type PropType, ref, watch } from 'vue'
import { apri_ext } from '../kernel/browserFlow'
import { env } from '../kernel/env'
import { webservice_componi } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { isYes } from '../kernel/util'
import { wantsNoMotion } from '../nav/scroll'
import { type Point, toPoint } from './geo'

/** The map kit, once a map has been asked for. */
let kit: typeof import('./leaflet')

export const ITALY: Point = { lat: 41.87194, lon: 12.56738 }

/** For screens that work on a map themselves. */
export const MapsHelper = {
  addDefaultDataToMap(map: LeafletMap) {
    const attribution = `© <a href="${env.MAKER_URL}">Morvik</a>`
    kit.tileLayer(env.MAP_TILES_URL, { maxZoom: 19, attribution }).addTo(map)
  },

  /** Shows the box around the markers, widened on every side by `pad` times its own size. */
  fitBounds(markers: Marker[], map: LeafletMap, pad?: number) {
    const box = kit.latLngBounds(markers.map(marker => marker.getLatLng())).pad(pad || 10)
    // Every zoom shows a single point; people want to see the streets around it.
    map.fitBounds(box, { maxZoom: box.getNorth() === box.getSouth() ? 16 : undefined })
  },

  /** Where the shop's main store is. */
  getDefaultLocalization: (): Point =>
    state.GRUPPO?.negozi?.reduce<Point | undefined>(
      (found, store) => (isYes(store.default) ? toPoint(store.gps_coordinate) : undefined) ?? found,
      undefined,
    ) ?? ITALY,

  /** The middle of the picture's lower edge stands on the place. */
  createMarker: (iconUrl: string, options?: Partial<IconOptions>) =>
    kit.icon({ ...options, iconUrl, iconSize: [48, 48], iconAnchor: [24, 48], tooltipAnchor: [-32, -66] }),

  /** Keeps the map as large as its place, for as long as it is on screen. */
  invalidateMapSize(map: LeafletMap) {
    const box = map.getContainer()
    const observer = new ResizeObserver(() => (box.isConnected ? map.invalidateSize() : observer.disconnect()))
    observer.observe(box)
  },
}

/** The picture of the user's own position. */
export const ZeltoPersonMarker = () => webservice_componi('images/pin_position.png', { token: undefined })

export type MapMarker = Point & {
  name: string
  /** The address of a picture of its own. */
  icon?: string
  /** Nobody sees it, but the map keeps it in view. */
  hidden?: boolean
}

const PIN = `<svg viewBox="0 0 32 42"><path d="M16 41C11 32 2 26 2 16a14 14 0 0 1 28 0c0 10-9 16-14 25z"/><circle cx="16" cy="16" r="5"/></svg>`

/** The kit keeps taps on its notes from the rest of the app, where links are followed without leaving it. */
function followLink(event: MouseEvent) {
  event.preventDefault()
  apri_ext((event.target as Element).getAttribute('href') ?? '')
}

const GLIDE_MS = 1000

/** A map with markers, all of them in view. Without any, it shows the place that `center` and `zoom` name. */
export const StreetMap = defineComponent({
  props: {
    center: { type: Object as PropType<Point>, default: MapsHelper.getDefaultLocalization },
    zoom: { type: Number, default: 16 },
    markers: { type: Array as PropType<MapMarker[]>, default: () => [] },
    pad: { type: Number, default: undefined },
    /** Fingers scroll the page around it, not the map. */
    fixed: Boolean,
  },
  emits: { moved: (_center: Point) => true },
  setup(props, { emit }) {
    const box = ref<HTMLElement>()
    let map: LeafletMap | undefined
    let shown: Marker[] = []

    const draw = ({ lat, lon, name, icon }: MapMarker) =>
      kit.marker([lat, lon], {
        alt: name,
        title: name,
        interactive: false,
        keyboard: false,
        icon: icon
          ? MapsHelper.createMarker(icon)
          : kit.divIcon({ html: PIN, className: 'map-pin', iconSize: [32, 42], iconAnchor: [16, 41] }),
      })

    function frame() {
      if (map && shown.length) MapsHelper.fitBounds(shown, map, props.pad)
    }

    function showMarkers() {
      if (!map) return
      for (const marker of shown) marker.remove()
      shown = props.markers.map(draw)
      frame()
      for (const marker of shown) marker.addTo(map).getElement()?.setAttribute('role', 'img')
      hideSome()
    }
    function hideSome() {
      for (const [i, marker] of shown.entries())
        marker.getElement()?.toggleAttribute('hidden', !!props.markers[i].hidden)
    }

    let gliding = 0
    /** What is on the map already does not jump to its new place. */
    function glide() {
      cancelAnimationFrame(gliding)
      const ways = shown.map((marker, i) => ({ marker, from: marker.getLatLng(), to: props.markers[i] }))
      const isAway = (from: number, to: number) => from.toFixed(5) !== to.toFixed(5)
      if (!ways.some(({ from, to }) => isAway(from.lat, to.lat) || isAway(from.lng, to.lon))) return
      const start = performance.now()
      gliding = requestAnimationFrame(function step(now) {
        const part = wantsNoMotion() ? 1 : Math.min(1, Math.max(0, now - start) / GLIDE_MS)
        for (const { marker, from, to } of ways)
          marker.setLatLng([from.lat + part * (to.lat - from.lat), from.lng + part * (to.lon - from.lng)])
        if (part < 1) gliding = requestAnimationFrame(step)
        else frame()
      })
    }
    const namesOf = (markers: MapMarker[]) => markers.map(({ name, icon }) => `${name} ${icon}`).join()

    onMounted(async () => {
      kit = await import('./leaflet')
      // The screen may have been left meanwhile.
      if (!box.value) return
      const still = props.fixed && { dragging: false, keyboard: false, scrollWheelZoom: false, maxZoom: 16 }
      map = kit.map(box.value, { zoomControl: false, trackResize: false, ...still })
      map.attributionControl.setPrefix(false).getContainer()?.addEventListener('click', followLink)
      kit.control.zoom({ zoomInTitle: l.zoom_in, zoomOutTitle: l.zoom_out }).addTo(map)
      kit.control.scale({ imperial: false }).addTo(map)
      map.on('moveend', ({ target }) => {
        const { lat, lng: lon } = (target as LeafletMap).getCenter()
        emit('moved', { lat, lon })
      })
      if (!props.markers.length) map.setView([props.center.lat, props.center.lon], props.zoom)
      showMarkers()
      MapsHelper.addDefaultDataToMap(map)
      MapsHelper.invalidateMapSize(map)
    })
    watch(
      () => props.markers,
      (markers, before) => {
        if (!shown.length || namesOf(markers) !== namesOf(before)) return showMarkers()
        hideSome()
        glide()
      },
    )
    watch(
      () => props.center,
      ({ lat, lon }) => map?.panTo([lat, lon]),
    )
    onBeforeUnmount(() => {
      cancelAnimationFrame(gliding)
      map?.stop()
    })

    return () => <div ref={box} class="street-map" role="region" aria-label={l.mappa} />
  },
})
