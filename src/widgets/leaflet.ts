// A chunk of its own, loaded with its styles when the first map is drawn.
import 'leaflet/dist/leaflet.css'

export { control, divIcon, icon, latLngBounds, map, marker, tileLayer } from 'leaflet'
