export default `
Start page|Erste Seite
English|Englisch
German|Deutsch
Spanish|Spanisch
French|Französisch
24-hour clock|24-Stunden-Uhr
Decimal separator|Dezimalzeichen
Point|Punkt
Comma|Komma
Screen orientation|Ausrichtung des Bildschirms
Free|Frei
Portrait|Hochformat
Landscape|Querformat
Help icon|Hilfe-Symbol
Always|Immer
Briefly|Kurz
Never|Nie
Password to leave the pages of customers|Passwort zum Verlassen der Kundenseiten
Show office settings|Einstellungen des Büros anzeigen
Mode|Betriebsart
Send usage figures|Nutzungszahlen senden
Record every key press|Jeden Tastendruck aufzeichnen
Reset to defaults|Auf Vorgaben zurücksetzen
Reset|Zurücksetzen
Puts all settings back to those of the office.|Setzt alle Einstellungen auf die des Büros zurück.
Home Page|Startseite
Disabled|Aus
Enabled|Ein
Rows in My Inbox|Zeilen in „Mein Posteingang“
Rows in Current News|Zeilen in „Neuigkeiten“
Rows in Events & Notifications|Zeilen in „Ereignisse und Hinweise“
Day and Tasks|Tag und Aufgaben
Guide through the day|Durch den Tag führen
Previous and Next buttons|Tasten „Zurück“ und „Weiter“
Tasks in their order only|Aufgaben nur der Reihe nach
Diary summary in the day menu|Terminübersicht im Tagesmenü
Icon style|Art der Symbole
Filled|Gefüllt
Circles|Kreise
Icons|Symbole
Icon colours|Farben der Symbole
Single|Einfarbig
Multiple|Bunt
Volumes|Volumen
Meters|Meter
Feet|Fuß
Lengths|Längen
Weights|Gewichte
Decimals in lengths|Nachkommastellen bei Längen
Look for messages every (minutes)|Nachrichten abrufen alle (Minuten)
Background sync|Abgleich im Hintergrund
Send and Receive|Senden und Empfangen
Jobs in the background sync|Aufträge beim Abgleich im Hintergrund
Both|Beide
Existing Jobs|Vorhandene Aufträge
New Jobs|Neue Aufträge
Days ahead|Tage im Voraus
Filters on the sync page|Filter auf der Seite „Abgleich“
Send photos|Fotos senden
Wifi|WLAN
Send photos with the job|Fotos mit dem Auftrag senden
Changes in one request|Änderungen je Anfrage
Join repeated changes|Wiederholte Änderungen zusammenfassen
Receive nothing while sending|Beim Senden nichts empfangen
Always send the whole inventory|Immer das ganze Umzugsgut senden
Warn about unfinished work|Vor unfertiger Arbeit warnen
Ask for a sync after (days)|An den Abgleich erinnern nach (Tagen)
Offer to remove jobs after (days)|Aufträge zum Entfernen anbieten nach (Tagen)
Refresh the diary at each visit|Kalender bei jedem Öffnen aktualisieren
Check that the office can be reached|Prüfen, ob das Büro erreichbar ist
Sync version|Version des Abgleichs
Choose the vehicle at login|Fahrzeug bei der Anmeldung wählen
Check the vehicle at login|Fahrzeug bei der Anmeldung prüfen
Maps|Karten
Record positions|Standorte aufzeichnen
Record every (minutes)|Aufzeichnen alle (Minuten)
Positions in the background|Standorte im Hintergrund
Alerts at the depots|Meldungen an den Betriebshöfen
Alerts at the addresses|Meldungen an den Adressen
Distance (metres)|Entfernung (Meter)
Colour Scheme|Farbschema
Theme|Farbthema
Blue|Blau
Amber|Bernstein
Colours the whole app from one colour.|Färbt die ganze App nach einer Farbe.
Background|Hintergrund
Background picture|Hintergrundbild
Beach|Strand
Choose|Auswählen
Title bar|Titelleiste
Title bar text|Text der Titelleiste
Tabs|Reiter
Tab icons|Symbole der Reiter
Tab text|Text der Reiter
Job banner|Auftragszeile
Job banner text|Text der Auftragszeile
Page background|Hintergrund der Seiten
Cards|Karten
Card borders|Rand der Karten
Values|Werte
Labels|Beschriftungen
Fields that need an entry|Pflichtfelder
Buttons|Tasten
Pressed buttons|Gedrückte Tasten
Button text|Text der Tasten
Tiles and open tasks|Kacheln und offene Aufgaben
Tile text|Text der Kacheln
Tile icons|Symbole der Kacheln
Started tasks|Begonnene Aufgaben
Finished tasks|Erledigte Aufgaben
Locked tasks|Gesperrte Aufgaben
Field|Feld
General|Allgemein
Units|Einheiten
Places|Orte
Bars|Leisten
Pages|Seiten
both|Beide
`;
