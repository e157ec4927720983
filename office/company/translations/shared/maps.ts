/** The map and the status log. */
export default `
Location|Ort
Depot|Betriebshof
Directions|Wegbeschreibung
Street View|Straßenansicht
Back to Map|Zurück zur Karte
Start Navigation|Navigation starten
Route to Here|Route hierher
Get Directions|Weg beschreiben
Open in Maps|In Karten öffnen
Latitude|Breite
Longitude|Länge
Nothing to show|Nichts anzuzeigen
Tap the globe beside an address to see it on the map.|Tippen Sie auf den Globus neben einer Adresse, um sie auf der Karte zu sehen.
Address is unavailable|Adresse nicht gefunden
Could not plot address on map.|Die Adresse lässt sich nicht auf der Karte zeigen.
No Street View available at this location.|Für diesen Ort gibt es keine Straßenansicht.
Google Maps Not Loaded|Google Maps nicht geladen
Google Maps isn't loaded. Please connect to the internet and try again.|Google Maps ist nicht geladen. Bitte verbinden Sie sich mit dem Internet und versuchen Sie es noch einmal.
Not Connected|Nicht verbunden
An internet connection couldn't be found. Please connect to the internet and try again.|Es gibt keine Internetverbindung. Bitte verbinden Sie sich und versuchen Sie es noch einmal.
Status Update|Statusmeldung
High|Hoch
Medium|Medium
Low|Niedrig
No Events|Keine Ereignisse
No events match the current search criteria|Zu dieser Suche gibt es keine Ereignisse
Permission denied to GPS device|Der Zugriff auf den Standort ist nicht erlaubt
Position unavailable at this time|Der Standort ist zurzeit nicht bekannt
Request timed out|Die Anfrage hat zu lange gedauert
Address|Adresse
The navigation plugin isn't loaded.|Die Navigation ist nicht verfügbar.
Navigation error.\\n %1|Fehler der Navigation.\\n %1
Could not retrieve directions at this time.|Der Weg lässt sich zurzeit nicht ermitteln.
No Coordinates available at this location.|Für diesen Ort gibt es keine Koordinaten.
Yesterday|Gestern
Last Month|Letzter Monat
`;
